import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getGroupDetail, getGroupMuteStatus } from '@/api/groups'
import type { GroupMuteStatus, GroupRecord } from '@/api/groups'
import { emitAppEvent } from '@/platform/events'
import { createRoom } from './room'
import { readRoomOptions } from './roomOptions'
import { useGroupAccess } from './useGroupAccess'

vi.mock('@/api/groups', () => ({ getGroupDetail: vi.fn(), getGroupMuteStatus: vi.fn() }))

const record = { group_id: 12, group_name: '算力群', member_count: 35, member_info: { role: 'member', group_remark: '' } }

function openGroup(detail: object = record) {
  vi.mocked(getGroupDetail).mockResolvedValue({ status: 200, data: { ...detail, group_number: '88' } as GroupRecord })
  vi.mocked(getGroupMuteStatus).mockResolvedValue({ status: 200, data: { group_mute: { is_all_muted: 0 } } as GroupMuteStatus })
  const line = { isOpen: () => true, send: () => true, flush: async () => true, connect: () => {}, renew: () => {}, loadPage: async () => [] }
  const room = createRoom(readRoomOptions({ isGroup: '1', groupNumber: '88', groupRemark: '旧备注' }), { id: 7, name: '何以川', avatar: '' }, line)
  const scope = effectScope()
  const showJoinPage = vi.fn()
  const { refresh } = scope.run(() => useGroupAccess(room, showJoinPage))!
  return { room, refresh, scope, showJoinPage }
}

test('a group that is known by its number gets its id, name and mutes from the server', async () => {
  const { room, scope } = openGroup()
  await vi.waitFor(() => expect(getGroupMuteStatus).toHaveBeenCalledWith(12))
  expect(room).toMatchObject({ chat: { group_id: 12 }, group: { name: '算力群', remark: '', memberCount: 35, role: 'member' }, removal: '' })
  scope.stop()
})

test.each([
  ['never was a member', {}, true],
  ['was taken out while the app was closed', { member_info: { ...record.member_info, is_removed: 1 } }, false],
])('who %s is shown the door: %3$s', async (_who, fields, isShown) => {
  const { room, refresh, scope, showJoinPage } = openGroup({ ...record, member_info: undefined, is_member: 0, ...fields })
  await refresh()
  expect(showJoinPage).toHaveBeenCalledTimes(Number(isShown))
  expect(room.removal).toBe(isShown ? '' : '你已被移出群聊')
  scope.stop()
})

test('who is taken out stays in sight of the messages', async () => {
  const { room, refresh, scope, showJoinPage } = openGroup()
  await refresh()
  vi.mocked(getGroupDetail).mockResolvedValue({ status: 200, data: { group_id: 12, is_member: 0 } as GroupRecord })
  await refresh()
  await refresh()
  expect(showJoinPage).not.toHaveBeenCalled()
  expect(room.removal).toBe('你已被移出群聊')
  scope.stop()
})

test.each<[string, () => void, string]>([
  ['somebody takes the person out', () => emitAppEvent('group_member_removed', { group_id: 12, user_ids: [7], message: '你已被移出群聊' }), '你已被移出群聊'],
  ['nobody is named', () => emitAppEvent('group_member_removed', { user_ids: [], message: '你已不在该群聊中' }), '你已不在该群聊中'],
  ['it is somebody else', () => emitAppEvent('group_member_removed', { group_id: 12, user_ids: [8, 9] }), ''],
  ['it is another group', () => emitAppEvent('group_member_removed', { group_id: 13, user_ids: [] }), ''],
  ['it is another group, by its number', () => emitAppEvent('group_member_removed', { group_number: '89', user_ids: [] }), ''],
  ['people only write about it', () => emitAppEvent('chat', { group_id: 12, log_id: 1, msn: '你好，今天不在上海，晚点群里说' }), ''],
])('when %s, the room says: %2$s', async (_what, happen, removal) => {
  const { room, refresh, scope } = openGroup()
  await refresh()
  happen()
  expect(room.removal).toBe(removal)
  await refresh()
  expect(room.removal).toBe('') // the group's record lists the user as a member again
  scope.stop()
})
