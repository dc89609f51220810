import { expect, test } from 'vitest'
import { readRoomOptions } from './roomOptions'

test.each([
  [
    { isGroup: '1', groupId: '12' },
    { kind: 'group', group_id: 12 },
  ],
  [
    { isGroup: '1', groupNumber: '820486' },
    { kind: 'group', group_id: 0 },
  ], // the room loads the id later
  [
    { isGroup: '0', groupId: '12', uuid: '42' },
    { kind: 'private', uuid: 42 },
  ],
  [
    { uuid: ' 42', userId: '0' },
    { kind: 'private', uuid: 42 },
  ],
  [
    { uuid: 'abc', mer_id: '3', uid: '7' },
    { kind: 'service', mer_id: '3' },
  ], // a customer's id is in `userId`, not in `uid`
  [
    { userId: '7', mer_id: '3' },
    { kind: 'customer', uid: '7', mer_id: '3' },
  ],
  [{}, { kind: 'service', mer_id: 0 }], // the company's customer service
])('%j opens %j', (query, chat) => {
  expect(readRoomOptions(query).chat).toEqual(chat)
})

test('ignores invalid values and surrounding blanks in the query', () => {
  expect(
    readRoomOptions({ isGroup: '1', groupName: '100%', memberCount: '-3', tags: 'GPU, 算力,', autoSendText: ' 你好 ' }),
  ).toMatchObject({ group: { name: '100%', memberCount: null, tags: ['GPU', '算力'] }, suggestedText: '你好' })
})
