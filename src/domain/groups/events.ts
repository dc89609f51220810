import type { Id } from '@/api/parameters'
import type { GroupRemarkOverride } from './groupNameOverrides'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user changed their own name for a group (备注), or the group was renamed. */
    groupRemarkUpdated: GroupRemarkOverride & { groupId: Id }
    /** The user changed their own name in a group. */
    groupNicknameUpdated: { groupId: Id; nickname: string }
    /** The owner or an admin deleted messages of a member: those in `deletedLogIds`, or all with `isAllSelected`. */
    groupChatHistoryDeleted: { groupId: Id; userId?: Id; isAllSelected: boolean; deletedLogIds: Id[] }
  }
}
