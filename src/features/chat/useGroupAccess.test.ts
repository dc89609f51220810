import { expect, test, vi } from 'vitest'
import { createApp, effectScope, ref } from 'vue'
import { getGroupDetail, getGroupMuteStatus } from '@/api/groups'
import type { GroupMuteStatus, GroupRecord } from '@/api/groups'
import { emitAppEvent } from '@/platform/events'
import { pageKey } from '@/platform/pages'
import { createTestRoom } from './createTestRoom'
import { useGroupAccess } from './useGroupAccess'

vi.mock('@/api/groups', () => ({ getGroupDetail: vi.fn(), getGroupMuteStatus: vi.fn() }))

const record = {
  group_id: 12,
  group_name: '算力群',
  member_count: 35,
  member_info: { role: 'member', group_remark: '' },
}

function openGroup(detail: object = record) {
  vi.mocked(getGroupDetail).mockResolvedValue({ status: 200, data: { ...detail, group_number: '88' } as GroupRecord })
  vi.mocked(getGroupMuteStatus).mockResolvedValue({
    status: 200,
    data: { group_mute: { is_all_muted: 0 } } as GroupMuteStatus,
  })
  const room = createTestRoom({ isGroup: '1', groupNumber: '88', groupRemark: '旧备注' })
  const scope = effectScope()
  const showJoinPage = vi.fn()
  const { refresh } = createApp({})
    .provide(pageKey, { visible: ref(true) } as never)
    .runWithContext(() => scope.run(() => useGroupAccess(room, showJoinPage))!)
  return { room, refresh, scope, showJoinPage }
}

test('loads the id, the name and the mutes of a group that was opened by its number', async () => {
  const { room, scope } = openGroup()
  await vi.waitFor(() => expect(getGroupMuteStatus).toHaveBeenCalledWith(12))
  // The empty remark of the group's record replaces the one from the address.
  expect(room).toMatchObject({
    chat: { group_id: 12 },
    group: { name: '算力群', remark: '', memberCount: 35, role: 'member' },
    removalReason: '',
  })
  scope.stop()
})

test.each([
  ['never was a member', {}, true],
  ['was removed while the app was closed', { member_info: { ...record.member_info, is_removed: 1 } }, false],
])('only a user who never was a member gets to the join page: a user who %s', async (_case, fields, isShown) => {
  const { room, refresh, scope, showJoinPage } = openGroup({
    ...record,
    member_info: undefined,
    is_member: 0,
    ...fields,
  })
  await refresh()
  expect(showJoinPage).toHaveBeenCalledTimes(Number(isShown))
  expect(room.removalReason).toBe(isShown ? '' : '你已被移出群聊')
  scope.stop()
})

test("a removed member is told so, and doesn't get to the join page", async () => {
  const { room, refresh, scope, showJoinPage } = openGroup()
  await refresh()
  vi.mocked(getGroupDetail).mockResolvedValue({ status: 200, data: { group_id: 12, is_member: 0 } as GroupRecord })
  await refresh()
  await refresh() // the next reload doesn't open the join page either
  expect(showJoinPage).not.toHaveBeenCalled()
  expect(room.removalReason).toBe('你已被移出群聊')
  scope.stop()
})

test('a user who is removed is told so, until the group has them as a member again', async () => {
  const { room, refresh, scope } = openGroup()
  await refresh()
  emitAppEvent('group_member_removed', { group_id: 12, user_ids: [7], message: '你已被移出群聊' })
  expect(room.removalReason).toBe('你已被移出群聊')
  await refresh()
  expect(room.removalReason).toBe('')
  scope.stop()
})

test.each([
  ['names nobody, as after a refused message', { group_id: 12, user_ids: [], message: '@的用户不在该群' }],
  ['names no group', { user_ids: [7] }],
  ['is about another user', { group_id: 12, user_ids: [8, 9] }],
  ['is about another group', { group_id: 13, user_ids: [7] }],
  ['names another group by its number', { group_number: '89', user_ids: [7] }],
])('the user stays a member after a removal that %s', async (_case, removal) => {
  const { room, refresh, scope } = openGroup()
  await refresh()
  emitAppEvent('group_member_removed', removal)
  expect(room.removalReason).toBe('')
  await refresh()
  expect(room.removalReason).toBe('')
  scope.stop()
})

test('a chat message with words like those of a removal removes nobody', async () => {
  const { room, refresh, scope } = openGroup()
  await refresh()
  emitAppEvent('chat', { group_id: 12, log_id: 1, msn: '你好，今天不在上海，晚点群里说' })
  expect(room.removalReason).toBe('')
  scope.stop()
})

test("when an event names nobody, the group's record tells whether the user was removed", async () => {
  const { room, refresh, scope } = openGroup()
  await refresh()
  vi.mocked(getGroupDetail).mockResolvedValue({ status: 200, data: { group_id: 12, is_member: 0 } as GroupRecord })
  emitAppEvent('group_member_removed', { user_ids: [], message: '你已不在该群聊中' })
  await vi.waitFor(() => expect(room.removalReason).toBe('你已被移出群聊'))
  scope.stop()
})
