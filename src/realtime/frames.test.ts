import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppEvents } from '@/platform/events'
import { onAppEvent } from '@/platform/events'
import { feedback } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { useAppStore } from '@/session/store'
import { consumeChatListUpdates, removeChatListUpdate } from './chatListUpdates'
import { receiveFrame } from './frames'
import { rememberGroupChatListDelete } from './groupDeletions'

const events: (keyof AppEvents)[] = ['chat', 'group_chat', 'service_chat', 'u_user_chat', 'back_chat', 'reply', 'chat_list', 'chat_unread', 'group_chat_list_delete', 'group_member_removed', 'supply_quote_count', 'err_tip', 'socket_error_message', 'socket_open']
const heard: [string, unknown][] = []
let stop: (() => void)[]

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().UPDATE_LOGIN('token')
  useAppStore().SETUID(7)
  consumeChatListUpdates()
  storage.remove('group_chat_delete_tombstones:7')
  heard.length = 0
  stop = events.map(name => onAppEvent(name, (payload: unknown) => heard.push([name, payload])))
})
afterEach(() => stop.forEach(end => end()))

const receive = (type: unknown, data?: unknown) => receiveFrame(JSON.stringify({ type, data }))

test.each([
  ['chat', ['chat']],
  ['group_chat', ['group_chat', 'chat']],
  ['service_chat', ['service_chat', 'chat']],
  ['u_user_chat', ['u_user_chat', 'chat']],
  ['back_chat', ['back_chat']],
  ['reply', ['reply']],
  ['chat_unread', ['chat_unread']],
  ['ping', []],
])('a frame %s is told as %j', (type, names) => {
  receive(type, { log_id: 1 })
  expect(heard.map(([name]) => name)).toEqual(names)
  expect(new Set(heard.map(([, payload]) => payload)).size).toBeLessThan(2)
})

test('a message in a frame of its own is taken out of it', () => {
  receive('chat', { type: 'group_chat', data: { log_id: 1 } })
  expect(heard).toEqual([['chat', expect.objectContaining({ log_id: 1, chat_type: 3 })]])
})

test.each([
  ['', 'no text'],
  ['{"type":"chat"', 'half a frame'],
  ['[]', 'a list'],
  ['null', 'nothing'],
  ['{"type":"group_chat"}', 'a message without a message'],
  ['{"type":"group_member_removed","data":{}}', 'a removal of nobody from nowhere'],
  ['{"type":"chat","data":"有货"}', 'a text where a record belongs'],
  ['{"type":5,"data":{"log_id":1}}', 'a number for a type'],
  ['{"type":"socket_open","data":{"log_id":1}}', 'an event of our own'],
  ['{"type":"constructor","data":{"log_id":1}}', 'a name of the language'],
  [`{"type":"chat","data":{"msn":"${'货'.repeat(1e6)}"}}`, 'a million signs'],
  [`{"type":"err_tip","data":"${'错'.repeat(1000)}"}`, 'a tip that nobody can read in two seconds'],
])('skips %.40s, %s, with one line in the console', (text) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  receiveFrame(text)
  expect(heard).toEqual([])
  expect(warn).toHaveBeenCalledOnce()
})

test.each([
  ['您发言太快了', '您发言太快了'],
  [{ message: '该群已开启全员禁言' }, '该群已开启全员禁言'],
  [{ code: 5 }, '操作失败'],
])('the tip %j shows %s', (data, text) => {
  receive('err_tip', data)
  expect(heard).toEqual([['err_tip', text]])
  expect(feedback.toast?.title).toBe(text)
})

test('what was sent is acknowledged or refused without a type', () => {
  receiveFrame('{"status":200,"message":"ok"}')
  expect(heard).toEqual([])
  receiveFrame('{"status":200}')
  expect(heard).toEqual([['socket_error_message', { status: 200, message: '' }]])
  heard.length = 0
  receiveFrame('{"status":400,"msg":"你已被移出群聊","data":{"group_id":3,"status":0}}')
  expect(heard).toMatchObject([
    ['socket_error_message', { status: 400, message: '你已被移出群聊' }],
    ['group_member_removed', { group_id: 3, user_ids: [], message: '你已被移出群聊' }],
  ])
})

test('a removal that is told in a message reaches who waits for removals', () => {
  receive('group_chat', { group_id: 3, notice_type: 'member_removed', user_id: 7, msn: '你已被移出群聊' })
  expect(heard).toMatchObject([['group_member_removed', { group_id: 3, user_ids: [7] }], ['group_chat', {}], ['chat', {}]])
})

test.each([
  ['你不在该群聊中', true],
  ['您不是本群成员', true],
  ['非群成员', true],
  ['已退出群聊', true],
  ['群聊不存在', false],
  ['余额不足', false],
])('"%s" means that one is out of the group: %s', (message, out) => {
  receiveFrame(JSON.stringify({ status: 400, data: { message } }))
  expect(heard.some(([name]) => name === 'group_member_removed')).toBe(out)
})

test('the newest 50 changed conversations wait for the messages tab', () => {
  for (let id = 1; id <= 51; id += 1) receive('chat_list', { item: { id } })
  removeChatListUpdate(heard.at(-1)![1] as never)
  const waiting = consumeChatListUpdates()
  expect(waiting).toHaveLength(49)
  expect(waiting[0]).toEqual({ item: { id: 2 } })
  expect(consumeChatListUpdates()).toEqual([])
})

test('received quotes are counted at once', () => {
  receive('supply_quote_count', { total_unread_count: 3, snapshot_version: 5 })
  expect(useAppStore().badgeCount).toBe(3)
})

test('a deleted group comes back only with a newer message', () => {
  const list = (last_log_id: number) => {
    heard.length = 0
    receive('group_chat_list', { item: { group_id: 3, last_log_id } })
    return heard.map(([name]) => name)
  }
  receive('group_chat_list_delete', { group_id: 3, deleted_last_log_id: 120 })
  expect(list(100)).toEqual([])
  useAppStore().SETUID(8)
  expect(list(100)).toEqual(['chat_list'])
  useAppStore().SETUID(7)
  expect(list(121)).toEqual(['chat_list'])
  expect(list(100)).toEqual(['chat_list'])
})

test.each([
  [{ group_id: 3, deleted_last_log_id: 50 }, { groupId: 3, deletedLastLogId: 80 }],
  [{ group_id: 3, deleted_last_log_id: 90 }, { groupId: 3, deletedLastLogId: 90 }],
  [{ group_id: 4 }, { groupId: 4, deletedLastLogId: 0 }],
  [{ group_id: 3, deleted_last_log_id: -1 }, undefined],
  [{ group_id: 3, deleted_last_log_id: 'all' }, undefined],
  [{ deleted_last_log_id: 90 }, undefined],
])('the deletion %j is remembered as %j', (payload, remembered) => {
  rememberGroupChatListDelete({ group_id: 3, deleted_last_log_id: 80 })
  expect(rememberGroupChatListDelete(payload)).toEqual(remembered)
})

test('a broken memory of deletions hides nothing', () => {
  storage.set('group_chat_delete_tombstones:7', ['x'])
  receive('group_chat_list', { group_id: 3 })
  expect(heard).toHaveLength(1)
})
