import { expect, test } from 'vitest'
import { claimPushNotification, getChatConversationKey, getPushDestination, normalizePushPayload } from './payload'

const privateData = {
  notification_payload_version: 1,
  type: 'chat',
  chat_type: 2,
  conversation_key: 'chat.private.42',
  notification_id: 7,
  notification_title: '张三',
  notification_body: 'A100 还有货吗？',
  unread_count: 3,
  sender_uid: 42,
  group_id: 0,
  business_message_id: 'm-1',
}
const groupData = { ...privateData, chat_type: 3, group_id: 8, conversation_key: 'chat.group.8' }
const createPayload = (data: object) => ({ destination: 'messages', data })
const isAccepted = (data: object) => normalizePushPayload(createPayload(data)) !== null

test.each<[string, object, boolean]>([
  ['a private chat', privateData, true],
  ['a group', groupData, true],
  ['blanks around texts', { ...privateData, conversation_key: ' chat.private.42 ' }, true],
  ['the highest count', { ...privateData, unread_count: 2 ** 31 - 1, notification_id: 2 ** 31 - 1 }, true],
  ['a private chat in a group', { ...privateData, group_id: 7 }, false],
  ['a group without id', { ...groupData, group_id: 0, conversation_key: 'chat.group.0' }, false],
  ['a key that names the sender, not the group', { ...groupData, conversation_key: 'chat.group.42' }, false],
  ['a version as text', { ...privateData, notification_payload_version: '1' }, false],
  ['a chat type as text', { ...privateData, chat_type: '2' }, false],
  ['a sender as text', { ...privateData, sender_uid: '42' }, false],
  ['nothing unread', { ...privateData, unread_count: 0 }, false],
  ['a count too high', { ...privateData, unread_count: 2 ** 31 }, false],
  ['a blank title', { ...privateData, notification_title: '  ' }, false],
  ['no message', { ...privateData, business_message_id: undefined }, false],
])('accepts only valid payloads: %s', (_, data, isValid) => {
  expect(isAccepted(data)).toBe(isValid)
})

test("unpacks a payload and the provider's message id from all known wrappers", () => {
  const plain = createPayload({ ...privateData, notification_body: '规格 {80G} "全新" }' })
  const json = JSON.stringify(plain)
  expect(normalizePushPayload(plain)).toEqual(plain)
  expect(normalizePushPayload(json)).toEqual(plain)
  expect(normalizePushPayload({ payload: json, messageId: ' x1 ' })).toEqual({ ...plain, provider_message_id: 'x1' })
  for (const content of [json, `{${json}}`, `{ \n${json} }`]) {
    const key_message = `messageId={x},passThrough={0},content=${content},extra={{"a":1}}`
    expect(normalizePushPayload({ key_message, message_id: 5, provider_message_id: 'other' })).toEqual({
      ...plain,
      provider_message_id: '5',
    })
  }
})

test('returns null without a valid payload', () => {
  const cutShort = `content={${JSON.stringify(createPayload(privateData)).slice(0, -9)}`
  for (const raw of [undefined, null, 0, '', '[]', '{', 'orvapp://open/pages/user/index', { key_message: cutShort }]) {
    expect(normalizePushPayload(raw)).toBeNull()
  }
  expect(normalizePushPayload({ ...createPayload(privateData), payload: 'broken' })).toBeNull()
  // Unlike an invalid `payload`, an invalid `key_message` is ignored if the record itself is a payload.
  expect(normalizePushPayload({ ...createPayload(privateData), key_message: cutShort })).toEqual(
    createPayload(privateData),
  )
})

test('a payload opens its chat', () => {
  const opened = [privateData, groupData].map(data => getPushDestination(normalizePushPayload(createPayload(data))!))
  expect(opened).toEqual([
    { kind: 'private', uuid: 42 },
    { kind: 'group', group_id: 8 },
  ])
})

test('the same tap is accepted once; without an id, every tap is', () => {
  const taps = ['a', 'a', 'b', undefined, undefined].map(provider_message_id =>
    claimPushNotification({ provider_message_id }),
  )
  expect(taps).toEqual([true, false, true, true, true])
})

test.each([
  [3, 8, 'chat.group.8'],
  ['3', '0012', 'chat.group.12'],
  [2, 42, 'chat.private.42'],
  [2, 0, ''],
  [4, 5, ''],
  [2, 1.5, ''],
  [2, undefined, ''],
])('the conversation key of chat type %s (2: private, 3: group) with the id %s', (type, id, key) => {
  expect(getChatConversationKey(type, id)).toBe(key)
})
