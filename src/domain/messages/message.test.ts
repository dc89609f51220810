import { expect, test } from 'vitest'
import type { Chat } from './chat'
import { readMessage } from './message'

const me = 7
const group: Chat = { kind: 'group', group_id: 12 }
const user: Chat = { kind: 'private', uuid: 42 }
const merchant: Chat = { kind: 'service', mer_id: '3' }
const customer: Chat = { kind: 'customer', uid: '42', mer_id: '3' }

test.each<[string, Chat, object, boolean]>([
  ["the user's group message", group, { uid: 7 }, true],
  ["a group message that the server calls another user's", group, { uid: 7, is_sent: 0 }, false],
  ['a private message to the other user', user, { uuid: '42' }, true],
  ['a private message from the other user', user, { uuid: 7 }, false],
  ['a message to a merchant', merchant, { send_type: 0 }, true],
  ['a message from a merchant', merchant, { send_type: 1 }, false],
  ['a message from a customer', customer, { send_type: 0 }, false],
  ["a merchant's message to a customer", customer, { send_type: 1 }, true],
])('reads on whose side of the chat %s is', (_, chat, fields, isOwn) => {
  expect(readMessage({ log_id: 1, ...fields }, chat, me)!.isOwn).toBe(isOwn)
})

test('reads the content, time and sender of a message', () => {
  const author = { uid: 9, nickname: '陈屿', avatar: '/9.png' }
  expect(readMessage({ log_id: '901', msn: '好', send_time: 1_700_000_000, user: author }, group, me)).toMatchObject({
    id: 901,
    key: '901',
    type: 1,
    content: '好',
    time: 1_700_000_000,
    sender: { id: 9, name: '陈屿', avatar: '/9.png' },
  })
  expect(readMessage({ log_id: 1, msn: '陈屿加入群聊', is_system: 1 }, group, me)).toMatchObject({
    kind: 'notice',
    event: 'notice',
    sender: { name: '群成员' },
  })
})

test('a withdrawn message has neither content nor a quoted message, even if the server still sends them', () => {
  const source = {
    log_id: 1,
    msn: '9.8万',
    plain_text: '9.8万',
    is_revoked: true,
    quote: { log_id: 3, content: '几台？' },
  }
  expect(readMessage(source, group, me)).toMatchObject({ kind: 'withdrawn', type: 100, content: '' })
  expect(readMessage(source, group, me)!.answered).toBeUndefined()
})

test('a sender with only an id has a default name, which the list of members replaces', () => {
  const senders = [{ uid: 9 }, { member: { user_id: 9 } }].map(
    fields => readMessage({ log_id: 1, ...fields }, group, me)!.sender,
  )
  for (const sender of senders) expect(sender).toMatchObject({ id: 9, name: '用户9', memberName: '' })
})

test.each([{}, { log_id: 0 }, { log_id: 'temp_1' }])('ignores %j, which has no valid id', fields => {
  expect(readMessage(fields, group, me)).toBeUndefined()
})

test("in a group, senders have their name in the group, otherwise the viewer's remark", () => {
  const author = { uid: 9, nickname: '陈屿', display_name: '陈工' }
  const senders = [
    { user: author, member: { group_nickname: '鼎新-陈屿' } },
    { user: author, member: { group_nickname: '' } },
  ].map(fields => readMessage({ log_id: 1, ...fields }, group, me)!.sender)
  expect(senders.map(({ memberName, name }) => memberName || name)).toEqual(['鼎新-陈屿', '陈工'])
})

test.each([
  [{ msn: '/1.mp4' }, '/1.mp4'],
  [{ msn: '[视频]', video_url: '/1.mp4' }, '/1.mp4'],
  [{}, ''],
])('the URL of the video %j is "%s"', (fields, url) => {
  expect(readMessage({ log_id: 1, msn_type: 12, ...fields }, group, me)).toMatchObject({ kind: 'video', data: { url } })
})
