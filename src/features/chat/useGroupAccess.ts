import type { MemberRemoval } from '@/api/frames'
import { getGroupDetail, getGroupMuteStatus } from '@/api/groups'
import type { GroupDetail } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { isNotMember, wasRemoved } from '@/domain/groups/membership'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { getGroupId } from '@/domain/messages/chat'
import { isRemovalOf } from '@/domain/messages/removal'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { loadUnlessReconnecting } from '@/realtime/loadUnlessReconnecting'
import { getReason } from '@/screen/problem'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { getErrorMessage } from '@/session/errors'
import { isMembershipError } from '@/session/refusals'
import { isChatIdKnown, isRoomOfGroup } from './room'
import type { Room } from './room'

const REMOVED_TEXT = '你已被移出群聊'

/**
 * Loads the group's record, and whether the user may write there. Opens the join page for a user who has never been a
 * member.
 */
export function useGroupAccess(room: Room, showJoinPage: (group: Group) => void) {
  const isCurrent = useStaleGuard().start() // false after unmount or a login change
  let pendingLoad: Promise<void> | undefined
  let wasMember = false

  /** Sends one request at a time. Calls during a request get its result. */
  const refresh = () =>
    (pendingLoad ??= load().finally(() => {
      pendingLoad = undefined
    }))

  const load = useBackgroundLoad(async () => {
    if (room.chat.kind !== 'group') return
    const { group_id } = room.chat
    if (!group_id && !room.group.number) {
      room.historyError = '链接不完整，请从消息列表打开群聊'
      room.historyState = 'failed'
      return
    }
    // Messages can't load before this request returns the group's id. Until then, the history shows the state of this
    // request.
    if (!isChatIdKnown(room)) room.historyState = 'loading'
    try {
      const { data } = await getGroupDetail(group_id ? { group_id } : { group_number: room.group.number })
      if (isCurrent()) applyDetail(data)
    } catch (error) {
      if (!isCurrent()) return
      checkForRemoval(error)
      if (!isChatIdKnown(room)) {
        room.historyError = getReason(error, '获取群组信息失败，请重试')
        room.historyState = 'failed'
      }
      throw error
    }
  })

  function applyDetail(record: GroupDetail) {
    const isOutsider = isNotMember(record)
    wasMember ||= !isOutsider || wasRemoved(record)
    room.group = readGroup(record, room.group)
    if (!wasMember) return showJoinPage(room.group)
    room.removalReason = isOutsider ? room.removalReason || REMOVED_TEXT : ''
    if (!isChatIdKnown(room) && room.group.id) room.chat = { kind: 'group', group_id: room.group.id }
  }

  const loadMutes = useBackgroundLoad(async () => {
    if (room.chat.kind !== 'group' || !room.chat.group_id) return
    let muteReason = ''
    try {
      const { data } = await getGroupMuteStatus(room.chat.group_id)
      if (data.member_mute?.is_muted) muteReason = '您已被管理员禁言'
      if (data.group_mute?.is_all_muted) muteReason = '该群已开启全员禁言'
    } catch (error) {
      await pendingLoad // for a user who was never a member, it opens the join page, and `isCurrent()` is false then
      if (isCurrent()) checkForRemoval(error)
      throw error
    }
    if (isCurrent()) room.muteReason = muteReason
  })

  /** Unlike `refresh`, sends a new request after a running one, which may return older data. */
  function reload() {
    void (pendingLoad ? pendingLoad.then(refresh) : refresh())
  }
  function reloadRights() {
    reload()
    void loadMutes()
  }

  /** The error message may say that the user is no longer a member. */
  function checkForRemoval(error: unknown) {
    if (isMembershipError(error)) room.removalReason ||= getErrorMessage(error)
  }

  /** Some removal events name the group only by its public number. Returns undefined if an event names none. */
  function isAboutThisGroup({ group_id, group_number }: MemberRemoval) {
    if (group_id) return isRoomOfGroup(room, group_id)
    return group_number && room.group.number ? group_number === room.group.number : undefined
  }

  function onMemberRemoved(removal: MemberRemoval) {
    const isThisGroup = isAboutThisGroup(removal)
    if (room.chat.kind !== 'group' || isThisGroup === false) return
    // Another member was removed, which changes the member count. Or the event doesn't say who was removed, or from
    // which group.
    if (!isThisGroup || !isRemovalOf(removal, room.me.id)) return reload()
    const text = removal.message || REMOVED_TEXT
    if (!room.removalReason && room.visible) toast(text)
    room.removalReason = text
  }

  useAppEvent('group_member_removed', onMemberRemoved)
  onGroupChange(() => getGroupId(room.chat), reloadRights)
  useAppEvent('err_tip', reloadRights) // a missing right may be why the server refused a message

  useAppEvent('groupRemarkUpdated', ({ groupId, groupName, groupRemark }) => {
    if (!isRoomOfGroup(room, groupId)) return
    room.group = { ...room.group, name: groupName || room.group.name, remark: groupRemark }
  })

  loadUnlessReconnecting(() => room.visible, refresh)
  loadUnlessReconnecting(() => room.visible && isChatIdKnown(room), loadMutes)

  return { refresh }
}
