import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppEvents } from '@/platform/events'
import { onAppEvent } from '@/platform/events'
import { feedback } from '@/platform/feedback'
import { navigation, registerRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { useAppStore } from '@/session/store'
import { consumeChatListUpdates, removeChatListUpdate } from './chatListUpdates'
import { receiveFrame } from './frames'
import { rememberGroupChatListDelete } from './groupDeletions'

const events: (keyof AppEvents)[] = [
  'chat',
  'group_chat',
  'service_chat',
  'u_user_chat',
  'back_chat',
  'reply',
  'chat_list',
  'chat_unread',
  'group_chat_list_delete',
  'group_member_removed',
  'supply_quote_count',
  'err_tip',
  'socket_error_message',
  'socket_open',
  'ping',
  'groupChatHistoryDeleted',
]
const emitted: [string, unknown][] = []
let stopListening: (() => void)[]

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().UPDATE_LOGIN('token')
  useAppStore().SETUID(7)
  consumeChatListUpdates()
  storage.remove('group_chat_delete_tombstones:7')
  emitted.length = 0
  stopListening = events.map(name => onAppEvent(name, (payload: unknown) => emitted.push([name, payload])))
})
afterEach(() => stopListening.forEach(stop => stop()))

const receive = (type: unknown, data?: unknown) => receiveFrame(JSON.stringify({ type, data }))

test.each([
  ['chat', ['chat']],
  ['group_chat', ['group_chat', 'chat']],
  ['service_chat', ['service_chat', 'chat']],
  ['u_user_chat', ['u_user_chat', 'chat']],
  ['back_chat', ['back_chat']],
  ['reply', ['reply']],
  ['chat_unread', ['chat_unread']],
  ['ping', ['ping']],
])('a frame of the type %s is emitted as %j, each time with the same data', (type, names) => {
  receive(type, { log_id: 1 })
  expect(emitted.map(([name]) => name)).toEqual(names)
  expect(new Set(emitted.map(([, payload]) => payload)).size).toBe(1)
})

test('messages that an admin has deleted have an event of their own, and confirmations have none', () => {
  receive('success', { log_id: 1 })
  receive('group_message_delete', { group_id: 3, deleted_log_ids: ['5', 6] })
  const deletion = { groupId: 3, isAllSelected: false, deletedLogIds: [5, 6] }
  expect(emitted).toEqual([['groupChatHistoryDeleted', deletion]])
})

test('unpacks a message that is wrapped in another frame', () => {
  receive('chat', { type: 'group_chat', data: { log_id: 1 } })
  expect(emitted).toEqual([['chat', expect.objectContaining({ log_id: 1, chat_type: 3 })]]) // `chat_type` 3: a group
})

test.each([
  ['', 'an empty text'],
  ['{"type":"chat"', 'half a frame'],
  ['[]', 'a list'],
  ['null', 'nothing'],
  ['{"type":"group_chat"}', 'a message without data'],
  ['{"type":"group_member_removed","data":{}}', 'a removal with empty data'],
  ['{"type":"chat","data":"有货"}', 'a text instead of a record'],
  ['{"type":5,"data":{"log_id":1}}', 'a number as type'],
  ['{"type":"socket_open","data":{"log_id":1}}', 'the name of another app event'],
  ['{"type":"constructor","data":{"log_id":1}}', 'a name that every object has'],
  [`{"type":"chat","data":{"msn":"${'货'.repeat(1e6)}"}}`, 'a million characters'],
  [`{"type":"err_tip","data":"${'错'.repeat(1000)}"}`, 'a tip that is too long for a toast'],
])('skips %.40s, which is %s, and logs one warning', text => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  receiveFrame(text)
  expect(emitted).toEqual([])
  expect(warn).toHaveBeenCalledOnce()
})

test.each([
  ['您发言太快了', '您发言太快了'],
  [{ message: '该群已开启全员禁言' }, '该群已开启全员禁言'],
  [{ code: 5 }, '操作失败'],
])('the tip %j is shown as %s', (data, text) => {
  receive('err_tip', data)
  expect(emitted).toEqual([['err_tip', text]])
  expect(feedback.toast?.title).toBe(text)
})

test('a tip about a group is shown only on its pages', async () => {
  registerRoutes({ '/group': { file: '' } }, async () => ({}))
  await navigation.relaunch('/group?groupId=3')
  receive('err_tip', { message: '您已被管理员禁言', group_id: 3 })
  receive('err_tip', { message: '您的禁言已解除', group_id: 4 })
  expect(feedback.toast?.title).toBe('您已被管理员禁言')
  expect(emitted).toHaveLength(2)
})

test('frames without a type confirm or refuse a sent frame; a refusal can also report a removal from a group', () => {
  receiveFrame('{"status":200,"message":"ok"}')
  expect(emitted).toEqual([])
  receiveFrame('{"status":200}') // every confirmation has a message, so this isn't one
  expect(emitted).toEqual([['socket_error_message', { status: 200, message: '' }]])
  emitted.length = 0
  receiveFrame('{"status":400,"msg":"你已被移出群聊","data":{"group_id":3,"status":0}}')
  expect(emitted).toMatchObject([
    ['socket_error_message', { status: 400, message: '你已被移出群聊' }],
    ['group_member_removed', { group_id: 3, user_ids: [], message: '你已被移出群聊' }],
  ])
})

test('a message about a removal is also emitted as a removal', () => {
  receive('group_chat', { group_id: 3, notice_type: 'member_removed', user_id: 7, msn: '你已被移出群聊' })
  expect(emitted).toMatchObject([
    ['group_member_removed', { group_id: 3, user_ids: [7] }],
    ['group_chat', {}],
    ['chat', {}],
  ])
})

test.each([
  ['你不在该群聊中', true],
  ['您不是本群成员', true],
  ['非群成员', true],
  ['已退出群聊', true],
  ['群聊不存在', false],
  ['余额不足', false],
])('the refusal "%s" means that the user isn\'t a member any more: %s', (message, isRemoved) => {
  receiveFrame(JSON.stringify({ status: 400, data: { message } }))
  expect(emitted.some(([name]) => name === 'group_member_removed')).toBe(isRemoved)
})

test('keeps the newest 50 changed conversations until the messages tab has applied them', () => {
  for (let id = 1; id <= 51; id += 1) receive('chat_list', { item: { id } })
  removeChatListUpdate(emitted.at(-1)![1] as never) // the tab has applied the last one
  const updates = consumeChatListUpdates()
  expect(updates).toHaveLength(49)
  expect(updates[0]).toEqual({ item: { id: 2 } })
  expect(consumeChatListUpdates()).toEqual([])
})

test('the badge counts received quotes at once', () => {
  receive('supply_quote_count', { total_unread_count: 3, snapshot_version: 5 })
  expect(useAppStore().badgeCount).toBe(3)
})

test('a deleted conversation is listed again only after a newer message', () => {
  const receiveListItem = (last_log_id: number) => {
    emitted.length = 0
    receive('group_chat_list', { item: { group_id: 3, last_log_id } })
    return emitted.map(([name]) => name)
  }
  receive('group_chat_list_delete', { group_id: 3, deleted_last_log_id: 120 })
  expect(receiveListItem(100)).toEqual([])
  useAppStore().SETUID(8) // has not deleted the conversation
  expect(receiveListItem(100)).toEqual(['chat_list'])
  useAppStore().SETUID(7)
  expect(receiveListItem(121)).toEqual(['chat_list'])
  expect(receiveListItem(100)).toEqual(['chat_list']) // the newer message has ended the deletion
})

test.each([
  [
    { group_id: 3, deleted_last_log_id: 50 },
    { groupId: 3, deletedLastLogId: 80 },
  ],
  [
    { group_id: 3, deleted_last_log_id: 90 },
    { groupId: 3, deletedLastLogId: 90 },
  ],
  [{ group_id: 4 }, { groupId: 4, deletedLastLogId: 0 }],
  [{ group_id: 3, deleted_last_log_id: -1 }, undefined],
  [{ group_id: 3, deleted_last_log_id: 'all' }, undefined],
  [{ deleted_last_log_id: 90 }, undefined],
])('after a deletion of group 3 up to message 80, the deletion %j is stored as %j', (payload, stored) => {
  rememberGroupChatListDelete({ group_id: 3, deleted_last_log_id: 80 })
  expect(rememberGroupChatListDelete(payload)).toEqual(stored)
})

test('invalid stored deletions hide no conversation', () => {
  storage.set('group_chat_delete_tombstones:7', ['x'])
  receive('group_chat_list', { group_id: 3 })
  expect(emitted).toHaveLength(1)
})
