import type { Id } from '@/api/parameters'
import type { Member } from './members'
import type { GroupRemarkOverride } from './ownNames'

declare module '@/platform/events' {
  interface AppEvents {
    /** The person calls a group by another name now, or the group has a new one. */
    groupRemarkUpdated: GroupRemarkOverride & { groupId: Id }
    /** The person has another name in a group now. */
    groupNicknameUpdated: { groupId: Id, nickname: string }
    /** An owner or admin has deleted messages of a member; with `isAllSelected` all that the member wrote. */
    groupChatHistoryDeleted: { groupId: Id, userId?: Id, isAllSelected: boolean, deletedLogIds: Id[] }
    /** Somebody was let in, or turned away. */
    groupApplyUpdated: void
    /** Members have got another role, were muted or put out; `member` is an admin who is none any more. */
    group_member_select_result: { mode: 'add_admin' | 'remove' | 'transfer' | 'mute', groupId: Id, members?: readonly Member[], member?: Member }
    group_mute_result: { mode: 'mute_all' | 'unmute_all', groupId: Id, is_muted: 0 | 1 }
    group_invite_fans_result: { mode: 'invite_fans', groupId: Id, fans: readonly unknown[] }
  }
}
