import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import type { Fields } from '@/domain/fields'
import { buildChatSessionKey } from './chat'
import { convertServiceListToChatList, handleGroupRemarkUpdated } from './conversationRow'

const rowOf = (item: Fields) => convertServiceListToChatList([item], 7)[0]!
const remember = (entry: object) => storage.set('group_remark_update_cache', { 15: { updateTime: Date.now(), ...entry } })

beforeEach(() => storage.remove('group_remark_update_cache'))

test.each([
  [{ chat_type: '3', group_id: 15 }, 'group:15', 'group'],
  [{ group: { id: 15 } }, 'group:15', 'group'],
  [{ chat_type: 3 }, '', 'group'],
  [{ chat_type: 2, service_user_id: 7, uuid: 9 }, 'service:7', 'private'],
  [{ chat_type: 2, service_user_id: 0, uuid: 9 }, 'uuid:9', 'private'],
  [{ mer_id: 0, user: { uid: 4 } }, 'mer:0:uid:4', 'merchant'],
  [{ mer_id: 5 }, 'mer:5:uid:0', 'merchant'],
  [{}, '', 'private'],
])('%j is the conversation "%s" among %s', (item, key, type) => {
  expect(rowOf(item)).toMatchObject({ sessionKey: key, tab: type })
})

test.each([
  ['a group message', { groupId: '15' }, { chat_type: 3, group_id: 15 }, true],
  ['a message of another group', { group_id: 16 }, { chat_type: 3, group_id: 15 }, false],
  ['the same shop', { mer_id: '5' }, { mer_id: 5 }, true],
  ['the same shop with somebody else', { mer_id: 5, uid: 4 }, { mer_id: 5 }, false],
])('finds the row for %s', (_what, other, item, found) => {
  expect(buildChatSessionKey(other) === rowOf(item).sessionKey).toBe(found)
})

test('a group goes by the person’s own name for it, then by its name', () => {
  const group = { chat_type: 3, group_id: 15, group_remark: '  ', group: { group_name: '华东现货群', group_remark: '老客户' } }
  expect(rowOf(group)).toMatchObject({ name: '老客户', group: { groupName: '华东现货群' } })
  expect(rowOf({ ...group, group: { name: 'A' } }).name).toBe('A')
  expect(rowOf({ chat_type: 3 }).name).toBe('群聊')
})

test('a remark that was just changed here wins over the server’s list for ten minutes', () => {
  const group = { chat_type: 3, group_id: 15, group_remark: '旧备注', group_name: '华东现货群' }
  remember({ groupRemark: '新备注' })
  expect(rowOf(group).name).toBe('新备注')
  remember({ groupRemark: '' })
  expect(rowOf(group)).toMatchObject({ name: '华东现货群', group: { groupRemark: '' } })
  remember({ groupRemark: '新备注', updateTime: Date.now() - 601_000 })
  expect(rowOf(group).name).toBe('旧备注')

  const rows = [rowOf({ uuid: 3 }), rowOf(group)]
  handleGroupRemarkUpdated(rows, { groupId: '15', groupRemark: '供应商', groupName: '' })
  expect(rows.map(row => row.name)).toEqual(['', '供应商'])
})

test.each([
  [{ num: 0, unread: 5 }, 0],
  [{ num: null, unread: '5' }, 5],
  [{ num: '很多' }, 0],
])('%j counts %i unread', (item, unread) => {
  expect(rowOf(item).unreadCount).toBe(unread)
})

test.each([
  [{ group_id: 15, at_me: '', atMeFlag: 'TRUE' }, true],
  [{ group_id: 15, at_me: 0, at_me_flag: 1 }, false],
  [{ group_id: 15, last: { at_me: 1 } }, false],
  [{ uuid: 3, last: { at_me: 1 } }, true],
])('%j mentions the person: %s', (item, mentioned) => {
  expect(rowOf(item).atMe).toBe(mentioned)
})

test.each([
  [{ msn: '有货', is_sent: 1, uid: 9, nickname: '陈屿' }, '有货'],
  [{ msn: '有货', is_sent: 0, uid: 7, member: { group_nickname: '陈屿' } }, '陈屿：有货'],
  [{ msn: '有货', uid: '7', nickname: '陈屿' }, '有货'],
  [{ msn: '有货', user: { uid: 9 } }, '用户9：有货'],
  [{ msn: '有货', member: { display_name: '陈工' } }, '陈工：有货'],
])('a group shows the message %j as %s', (last, line) => {
  expect(rowOf({ group_id: 15, last }).message).toBe(line)
})

test('a list of anything else gives no rows', () => {
  expect(convertServiceListToChatList({ list: [] }, 7)).toEqual([])
  expect(convertServiceListToChatList([null, 'x', {}], 7)).toHaveLength(1)
})

test('tags without a name are left out', () => {
  const tags = [{ name: '内存' }, null, { tag_id: 3 }, ...'abcde'].map(tag => typeof tag === 'string' ? { tag_name: tag } : tag)
  expect(rowOf({ uuid: 3, contact_tags: tags }).contactTags?.map(tag => tag.tag_name)).toEqual(['内存', 'a', 'b', 'c', 'd'])
})
