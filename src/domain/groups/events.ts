import type { Id } from '@/api/parameters'
import type { GroupRemarkOverride } from './groupNameOverrides'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user changed their remark for a group, or the group was renamed. */
    groupRemarkUpdated: GroupRemarkOverride & { groupId: Id }
    /** The user changed their own name in a group. */
    groupNicknameUpdated: { groupId: Id, nickname: string }
    /** An owner or admin deleted a member's messages; all of them with `isAllSelected`. */
    groupChatHistoryDeleted: { groupId: Id, userId?: Id, isAllSelected: boolean, deletedLogIds: Id[] }
  }
}
