import { expect, test } from 'vitest'
import type { Chat } from './chat'
import { readMessage } from './message'

const me = 7
const group: Chat = { kind: 'group', group_id: 12 }
const person: Chat = { kind: 'private', uuid: 42 }
const merchant: Chat = { kind: 'service', mer_id: '3' }
const customer: Chat = { kind: 'customer', uid: '42', mer_id: '3' }

test.each<[string, Chat, object, boolean]>([
  ['a group message of one\'s own', group, { uid: 7 }, true],
  ['one that the server calls somebody else\'s', group, { uid: 7, is_sent: 0 }, false],
  ['a text to the other person', person, { uuid: '42' }, true],
  ['a text from the other person', person, { uuid: 7 }, false],
  ['a question to a merchant', merchant, { send_type: 0 }, true],
  ['the merchant\'s answer', merchant, { send_type: 1 }, false],
  ['a customer\'s question', customer, { send_type: 2 }, false],
  ['the answer to a customer', customer, { send_type: 1 }, true],
])('%s', (_what, chat, fields, own) => {
  expect(readMessage({ log_id: 1, ...fields }, chat, me)!.own).toBe(own)
})

test('reads who has said what, and when', () => {
  const user = { uid: 9, nickname: '陈屿', avatar: '/9.png' }
  expect(readMessage({ log_id: '901', msn: '好', send_time: 1_700_000_000, user }, group, me)).toMatchObject({
    id: 901,
    key: '901',
    type: 1,
    content: '好',
    time: 1_700_000_000,
    sender: { id: 9, name: '陈屿', avatar: '/9.png' },
  })
  expect(readMessage({ log_id: 1, msn: '陈屿加入群聊', is_system: 1 }, group, me)).toMatchObject({ event: 'notice', sender: { name: '群成员' } })
})

test('nobody reads what was taken back, whatever the server leaves in the message', () => {
  const source = { log_id: 1, msn: '9.8万', plain_text: '9.8万', is_revoked: true, quote: { log_id: 3, content: '几台？' } }
  expect(readMessage(source, group, me)).toMatchObject({ kind: 'withdrawn', type: 100, content: '' })
  expect(readMessage(source, group, me)!.answered).toBeUndefined()
})

test('who is told by an id alone gets their name from the list of members', () => {
  const senders = [{ uid: 9 }, { member: { user_id: 9 } }].map(fields => readMessage({ log_id: 1, ...fields }, group, me)!.sender)
  for (const sender of senders) expect(sender).toMatchObject({ id: 9, name: '用户9', memberName: '' })
})

test.each([{}, { log_id: 0 }, { log_id: 'temp_1' }])('%j is no message', (fields) => {
  expect(readMessage(fields, group, me)).toBeUndefined()
})

test('in a group people go by their name there, then by the reader\'s own name for them', () => {
  const user = { uid: 9, nickname: '陈屿', display_name: '陈工' }
  const named = [{ user, member: { group_nickname: '鼎新-陈屿' } }, { user, member: { group_nickname: '' } }]
    .map(fields => readMessage({ log_id: 1, ...fields }, group, me)!.sender)
  expect(named.map(({ memberName, name }) => memberName || name)).toEqual(['鼎新-陈屿', '陈工'])
})

test.each([
  [{ msn: '/1.mp4' }, '/1.mp4'],
  [{ msn: '[视频]', video_url: '/1.mp4' }, '/1.mp4'],
  [{}, ''],
])('the video %j is at "%s"', (fields, address) => {
  expect(readMessage({ log_id: 1, msn_type: 12, ...fields }, group, me)).toMatchObject({ kind: 'video', data: { address } })
})
