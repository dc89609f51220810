import { expect, test } from 'vitest'
import { readRoomOptions } from './roomOptions'

test.each([
  { query: { isGroup: '1', groupId: '12' }, chat: { kind: 'group', group_id: 12 } },
  { query: { isGroup: '1', groupNumber: '820486' }, chat: { kind: 'group', group_id: 0 } }, // the id loads later
  { query: { isGroup: '0', groupId: '12', uuid: '42' }, chat: { kind: 'private', uuid: 42 } },
  { query: { uuid: ' 42', userId: '0' }, chat: { kind: 'private', uuid: 42 } },
  { query: { userId: '7', mer_id: '3' }, chat: { kind: 'customer', uid: '7', mer_id: '3' } },
  // A customer's id is in `userId`, not in `uid`.
  { query: { uid: '7', mer_id: '3', uuid: 'abc' }, chat: { kind: 'service', mer_id: '3' } },
  { query: {}, chat: { kind: 'service', mer_id: 0 } }, // the company's customer service
])('selects the chat by the query: %j', ({ query, chat }) => {
  expect(readRoomOptions(query).chat).toEqual(chat)
})

test('ignores invalid values and surrounding blanks in the query', () => {
  expect(
    readRoomOptions({ isGroup: '1', groupName: '100%', memberCount: '-3', tags: 'GPU, 算力,', autoSendText: ' 你好 ' }),
  ).toMatchObject({ group: { name: '100%', memberCount: null, tags: ['GPU', '算力'] }, suggestedText: '你好' })
})
