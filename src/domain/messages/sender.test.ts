/*
 * Checks whose id, names and avatar a message shows as its sender. Chats with a merchant are
 * tested from both sides, groups with and without nested records.
 */
import { expect, test } from 'vitest'
import type { MessageRecord } from '@/api/chats'
import type { Chat } from './chat'
import { readSender } from './sender'

/**
 * The two ids differ to show which one is used: `uuid` wins, so 4200 is expected below. The agent
 * has only a `uid`, hence 3.
 */
const user = { uid: 42, uuid: 4200, nickname: '陈屿', avatar: '/42.png' }
const agent = { uid: 3, display_name: '鼎新客服', avatar: '/3.png' }
/** In chats with a merchant, `uid` is the customer, no matter who wrote the message. */
const serviceMessage: MessageRecord = { uid: 42, user, service: agent }

const service: Chat = { kind: 'service', mer_id: 5 }
const customer: Chat = { kind: 'customer', uid: 42, mer_id: 5 }

// `isOwn` means the viewer's side, so the same value selects opposite authors: true is the
// customer in a `service` chat, but the merchant in a `customer` chat.
test.each<[string, Chat, boolean, object]>([
  ['customer', service, true, { id: 4200, name: '陈屿', avatar: '/42.png' }],
  ['merchant', service, false, { id: 3, name: '鼎新客服', avatar: '/3.png', isShop: true }],
  ['customer', customer, false, { id: 4200, name: '陈屿', avatar: '/42.png' }],
  ['merchant', customer, true, { id: 3, name: '鼎新客服', avatar: '/3.png', isShop: true }],
])('the %s is the sender in the chat %j with `isOwn` %j', (_, chat, isOwn, sender) => {
  expect(readSender(serviceMessage, chat, isOwn)).toMatchObject(sender)
})

test("a merchant without a record has no id, because those in the message are the customer's", () => {
  expect(readSender({ uid: 42 }, service, false)).toMatchObject({ id: 0, name: '', avatar: '', isShop: true })
  expect(readSender({ uid: 42 }, customer, false)).toMatchObject({ id: 42 })
})

test("in a group, mentions never have the viewer's own name for the sender", () => {
  const group: Chat = { kind: 'group', group_id: 12 }
  const member = { user_id: 42, display_name: '陈工', group_nickname: '鼎新-陈屿' }
  const named = readSender({ user, member, sender_avatar: '/old.png' }, group, false)
  expect(named).toEqual({ id: 4200, name: '陈工', memberName: '陈工', publicName: '鼎新-陈屿', avatar: '/42.png' })
  const message = { sender_uid: 42, display_name: '陈工', sender_nickname: '陈屿', sender_avatar: '/old.png' }
  // Without nested records, the top-level `display_name` sets `name` but not `memberName`, and
  // `publicName` falls back to `sender_nickname`.
  expect(readSender(message, group, false)).toEqual({
    id: 42,
    name: '陈工',
    memberName: '',
    publicName: '陈屿',
    avatar: '/old.png',
  })
})
