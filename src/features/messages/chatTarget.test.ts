import { expect, test } from 'vitest'
import { convertServiceListToChatList } from '@/domain/messages/conversationRow'
import { readChatTarget } from './chatTarget'

test.each([
  ['a group', { chat_type: 3, group: { group_id: 15, group_name: '算力群', member_count: 35 } }, { kind: 'group', groupName: '算力群', groupId: 15, memberCount: 35 }],
  ['a person', { chat_type: 2, uuid: 55, service_user_id: 8 }, { kind: 'private', uuid: 55, service_user_id: 8 }],
  ['the company’s own service', { mer_id: 0, uid: 7, service_user_id: 3 }, { kind: 'service', mer_id: 0, service_user_id: 3 }],
  ['a customer, for who answers there', { mer_id: '', user: { uid: 4 } }, { kind: 'customer', userId: 4, mer_id: 0 }],
  ['somebody known only by id', { uid: 9 }, { kind: 'private', uuid: 9 }],
])('opens a chat with %s', (_whom, item, target) => {
  expect(readChatTarget(convertServiceListToChatList([item], 7)[0]!)).toMatchObject(target)
})

test('opens none with nobody', () => {
  expect(readChatTarget(convertServiceListToChatList([{}], 7)[0]!)).toBeUndefined()
})
