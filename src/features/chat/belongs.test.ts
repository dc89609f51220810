import { expect, test } from 'vitest'
import type { Chat } from '@/domain/messages/chatFrames'
import type { Fields } from '@/domain/fields'
import { belongsTo } from './belongs'

const me = 7
const group: Chat = { kind: 'group', group_id: 12 }
const person: Chat = { kind: 'private', uuid: 42 }
const merchant: Chat = { kind: 'service', mer_id: '5' }
const company: Chat = { kind: 'service', mer_id: 0 }
const customer: Chat = { kind: 'customer', uid: '42', mer_id: '5' }

test.each<[string, Fields, Chat, number, boolean]>([
  ['this group\'s', { group_id: '12' }, group, 0, true],
  ['another group\'s', { groupId: 13 }, group, 0, false],
  ['another group\'s, before this one\'s id is known', { group_id: 13 }, { kind: 'group', group_id: 0 }, 0, false],
  ['a private one, in a group', { uuid: 7, user: { uid: 42 } }, group, 0, false],
  ['a group\'s, in a private chat', { group_id: 12, user: { uid: 42 } }, person, 0, false],
  ['to the other person', { uuid: 42, user: { uid: 7 } }, person, 0, true],
  ['the other person\'s first', { uuid: 7, user: { uid: 42 } }, person, 0, true],
  ['a third person\'s', { uuid: 7, user: { uid: 43 } }, person, 0, false],
  ['of the same conversation', { service_user_id: 3 }, person, 3, true],
  ['of another conversation', { service_user_id: 4, uuid: 42 }, person, 3, false],
  ['the other person\'s, as a customer', { mer_id: 5, uid: 42, user: { uid: 42 } }, person, 0, false],
  ['the merchant\'s', { mer_id: 5, uid: 7 }, merchant, 0, true],
  ['another merchant\'s', { mer_id: 6, uid: 7 }, merchant, 0, false],
  ['another customer\'s of the same merchant', { mer_id: 5, uid: 8 }, merchant, 0, false],
  ['the company\'s, without a merchant', { uid: 7 }, company, 0, true],
  ['a private one, in a service chat', { uuid: 7, user: { uid: 42 } }, company, 0, false],
  ['the customer\'s', { uid: 42, mer_id: 5 }, customer, 0, true],
  ['another customer\'s', { uid: 43, mer_id: 5 }, customer, 0, false],
  ['nobody\'s', {}, customer, 0, false],
])('%s message', (_what, message, chat, conversationId, belongs) => {
  expect(belongsTo(message, chat, conversationId, me)).toBe(belongs)
})
