import { expect, test } from 'vitest'
import type { ConversationRecord } from '@/api/chats'
import { getChatKey, readConversationChat } from './chat'
import type { Chat } from './chat'

test.each<[string, Partial<ConversationRecord>, Chat | undefined]>([
  ['a group', { chat_type: 3, group_id: 15 }, { kind: 'group', group_id: 15 }],
  ['a group without an id', { chat_type: 3 }, { kind: 'group', group_id: 0 }],
  ['another user', { chat_type: 2, uuid: 55, service_user_id: 8, mer_id: 0 }, { kind: 'private', uuid: 55 }],
  ['a merchant', { chat_type: 1, mer_id: 5 }, { kind: 'service', mer_id: 5 }],
  [
    'a merchant, when the record also has a user',
    { chat_type: 1, mer_id: 5, user: { uid: 9, avatar: '' } },
    { kind: 'service', mer_id: 5 },
  ],
  // `uid` is the customer, here the user.
  ["the company's customer service", { mer_id: 0, uid: 7 }, { kind: 'service', mer_id: 0 }],
  [
    "a customer, for the merchant's service",
    { mer_id: '', user: { uid: 4, avatar: '' } },
    { kind: 'customer', uid: 4, mer_id: 0 },
  ],
  ['a user of whom only the id is known', { uid: 9 }, { kind: 'private', uuid: 9 }],
  ['nobody', {}, undefined],
])('reads a conversation with %s', (_, item, chat) => {
  expect(readConversationChat({ num: 0, ...item })).toEqual(chat)
})

test.each<[Chat, string]>([
  [{ kind: 'group', group_id: 15 }, '["group","15"]'],
  [{ kind: 'private', uuid: '55' }, '["private","55"]'],
  [{ kind: 'service', mer_id: 0 }, '["service","0"]'],
  [{ mer_id: 5, uid: 42, kind: 'customer' }, '["customer","42","5"]'], // in any order
])('%j has the key under which phones store its drafts: %s', (chat, key) => {
  expect(getChatKey(chat)).toBe(key)
})
