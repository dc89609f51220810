import { expect, test } from 'vitest'
import { convertServiceListToChatList } from '@/domain/messages/conversationRow'
import { buildChatQuery } from './chatQuery'

test.each([
  ['a group', { chat_type: 3, group: { group_id: 15, group_name: '算力群', member_count: 35 } }, { isGroup: 1, groupName: '算力群', groupId: 15, memberCount: 35 }],
  ['a person', { chat_type: 2, uuid: 55, service_user_id: 8 }, { uid: 55, uuid: 55, service_user_id: 8 }],
  ['the company’s own service', { mer_id: 0, uid: 7, service_user_id: 3 }, { mer_id: 0, service_user_id: 3 }],
  ['a customer, for who answers there', { mer_id: '', user: { uid: 4 } }, { userId: 4, mer_id: '' }],
  ['somebody known only by id', { uid: 9 }, { uid: 9, uuid: 9 }],
  ['nobody', {}, undefined],
])('opens a chat with %s', (_whom, item, query) => {
  expect(buildChatQuery(convertServiceListToChatList([item], 7)[0]!)).toEqual(query)
})
