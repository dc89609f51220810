import { beforeEach, expect, test } from 'vitest'
import type { ConversationRecord } from '@/api/chats'
import { storage } from '@/platform/storage'
import { handleGroupRemarkUpdated, readConversation } from './conversationRow'

/** Reads a conversation for the user 7. */
const readRow = (item: object) => readConversation({ num: 0, ...item } as ConversationRecord, 7)
const storeRemark = (entry: object) =>
  storage.set('group_remark_update_cache', { 15: { updateTime: Date.now(), ...entry } })

beforeEach(() => storage.remove('group_remark_update_cache'))

// `chat_type` 3 is a group, 2 a private chat.
test.each([
  [{ chat_type: 3, group_id: 15 }, 'group:15', 'group'],
  [{ chat_type: 3, last_log_id: 4 }, 'message:4', 'group'],
  [{ chat_type: 2, service_user_id: 21, uuid: 9 }, 'service:21', 'private'],
  [{ chat_type: 2, service_user_id: 0, uuid: 9 }, 'uuid:9', 'private'],
  [{ mer_id: 0, user: { uid: 4 } }, 'mer:0:uid:4', 'merchant'],
  [{ mer_id: 5 }, 'mer:5:uid:0', 'merchant'],
])('%j has the key "%s" and the tab %s', (item, sessionKey, tab) => {
  expect(readRow(item)).toMatchObject({ sessionKey, tab })
})

test("shows the user's remark for a group, otherwise its name or 群聊", () => {
  const group = { chat_type: 3, group_id: 15, group_remark: '老客户', group_name: '华东现货群' }
  expect(readRow(group)).toMatchObject({ name: '老客户', group: { groupName: '华东现货群' } })
  expect(readRow({ ...group, group_remark: '  ' }).name).toBe('华东现货群')
  expect(readRow({ chat_type: 3 }).name).toBe('群聊')
})

test("a remark that was changed on this phone appears at once, and takes priority over the server's list for ten minutes", () => {
  const group = { chat_type: 3, group_id: 15, group_remark: '旧备注', group_name: '华东现货群' }
  storeRemark({ groupRemark: '新备注' })
  expect(readRow(group).name).toBe('新备注')
  storeRemark({ groupRemark: '', groupName: '旧群名' }) // the group was renamed since
  expect(readRow(group)).toMatchObject({ name: '华东现货群', group: { groupRemark: '' } })
  storeRemark({ groupRemark: '新备注', updateTime: Date.now() - 601_000 })
  expect(readRow(group).name).toBe('旧备注')

  const rows = [readRow({ uuid: 3 }), readRow(group)]
  handleGroupRemarkUpdated(rows, { groupId: '15', groupRemark: '供应商', groupName: '' })
  expect(rows.map(row => row.name)).toEqual(['', '供应商'])
  const namelessRow = readRow({ ...group, group_name: undefined })
  handleGroupRemarkUpdated([namelessRow], { groupId: 15, groupRemark: '', groupName: '' })
  expect(namelessRow.name).toBe('群聊')
})

// For a group, the flag of the last message doesn't count.
test.each([
  [{ group_id: 15, at_me: 1 }, true],
  [{ group_id: 15, at_me: 0, last: { at_me: 1 } }, false],
  [{ group_id: 15, last: { at_me: 1 } }, false],
  [{ uuid: 3, last: { at_me: 1 } }, true],
])('reads whether %j mentions the user: %s', (item, atMe) => {
  expect(readRow(item).atMe).toBe(atMe)
})

test.each([
  [{ msn: '有货', is_sent: 1, uid: 9, nickname: '陈屿' }, '有货'],
  // `is_sent` counts more than the author's id, which is the user's own.
  [{ msn: '有货', is_sent: 0, uid: 7, member: { group_nickname: '陈屿' } }, '陈屿：有货'],
  [{ msn: '有货', user: { uid: 9 } }, '用户9：有货'],
])('a group shows the message %j as %s', (last, text) => {
  expect(readRow({ group_id: 15, last }).message).toBe(text)
})

const partner = { display_name: '陈工', avatar: '/3.png' }

test.each([
  [{ uuid: 3, user: partner }, '陈工', '/3.png'],
  [{ mer_id: 5, user: partner, merchant: { mer_name: '鼎新', mer_avatar: '/5.png' } }, '鼎新', '/5.png'],
  [{ mer_id: 5, merchant: { mer_name: '', mer_avatar: '' } }, '', ''],
  [{ group_id: 15, name: '华东现货群', group_avatar: '/15.png', user: partner }, '华东现货群', '/15.png'],
])('%j without a message has the name "%s" and the avatar "%s"', (item, name, avatar) => {
  expect(readRow(item)).toMatchObject({ name, avatar, message: '暂无消息', lastMessage: {}, sortTime: 0 })
})

test('shows at most five tags, and none without a name', () => {
  const tags = ['内存', '', ...'abcde'].map(tag_name => ({ tag_name }))
  expect(readRow({ uuid: 3, contact_tags: tags }).contactTags?.map(tag => tag.tag_name)).toEqual([
    '内存',
    'a',
    'b',
    'c',
    'd',
  ])
  // An update without tags leaves those of the row as they are.
  expect(readRow({ uuid: 3 })).not.toHaveProperty('contactTags')
})
