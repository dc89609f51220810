import { expect, test } from 'vitest'
import type { ConversationRecord } from '@/api/chats'
import { readConversationChat } from './chat'
import type { Chat } from './chat'

const me = 7

test.each<[string, Partial<ConversationRecord>, Chat | undefined]>([
  ['a group', { chat_type: 3, group_id: 15 }, { kind: 'group', group_id: 15 }],
  ['a group that isn’t named', { chat_type: 3 }, { kind: 'group', group_id: 0 }],
  ['a person', { chat_type: 2, uuid: 55, service_user_id: 8, mer_id: 0 }, { kind: 'private', uuid: 55 }],
  ['a shop', { chat_type: 1, mer_id: 5 }, { kind: 'service', mer_id: 5 }],
  ['a shop, whoever else is named', { chat_type: 1, mer_id: 5, user: { uid: 9, avatar: '' } }, { kind: 'service', mer_id: 5 }],
  ['the company’s own service', { mer_id: 0, uid: me }, { kind: 'service', mer_id: 0 }],
  ['a customer, for who answers there', { mer_id: '', user: { uid: 4, avatar: '' } }, { kind: 'customer', uid: 4, mer_id: 0 }],
  ['somebody known only by id', { uid: 9 }, { kind: 'private', uuid: 9 }],
  ['nobody', {}, undefined],
])('a conversation of the list is with %s', (_whom, item, chat) => {
  expect(readConversationChat({ num: 0, ...item })).toEqual(chat)
})
