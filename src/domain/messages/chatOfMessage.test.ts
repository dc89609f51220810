import { expect, test } from 'vitest'
import type { MessageFrame } from '@/api/frames'
import type { Chat } from './chat'
import { chatOfMessage } from './chatOfMessage'

const me = 7

// `chat_type` 1 is customer service, 2 a private chat, 3 a group. A group has the id 0 while only its public number is
// known. `uuid` is the recipient. In customer service, `uid` is the customer.
test.each<[string, MessageFrame, Chat]>([
  ['a group', { group_id: '12', user: { uid: 42 } }, { kind: 'group', group_id: 12 }],
  ['a group that is known by its public number', { chat_type: 3, group_number: '88' }, { kind: 'group', group_id: 0 }],
  ['its recipient', { uuid: 42, user: { uid: me } }, { kind: 'private', uuid: 42 }],
  ['its sender', { uuid: me, user: { uid: 42 } }, { kind: 'private', uuid: 42 }],
  ['its sender, when the message names no recipient', { chat_type: 2, sender_uid: 42 }, { kind: 'private', uuid: 42 }],
  [
    "a merchant's customer service",
    { mer_id: 5, uid: me, user: { uid: me }, sender_uid: 3 },
    { kind: 'service', mer_id: 5 },
  ],
  ["the company's customer service", { uuid: '0', uid: me }, { kind: 'service', mer_id: 0 }],
  ['a customer', { mer_id: 5, uid: 42, user: { uid: 42 } }, { kind: 'customer', uid: 42, mer_id: 5 }],
])('a message belongs to the chat with %s', (_, message, chat) => {
  expect(chatOfMessage(message, me)).toEqual(chat)
})

test.each<MessageFrame>([
  {},
  { user: { uid: 42 } }, // its author may have written it in any chat
  { chat_type: 3, uid: 42 },
  { chat_type: 2, uuid: me },
  { chat_type: 1, uid: me, user: { uid: me } }, // customer service has a `mer_id`, or the `uuid` 0
])('finds no chat for the message %j', message => {
  expect(chatOfMessage(message, me)).toBeUndefined()
})
