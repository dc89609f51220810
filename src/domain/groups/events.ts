import type { Id } from '@/api/parameters'
import type { GroupRemarkOverride } from './ownNames'

declare module '@/platform/events' {
  interface AppEvents {
    /** The person calls a group by another name now, or the group has a new one. */
    groupRemarkUpdated: GroupRemarkOverride & { groupId: Id }
    /** The person has another name in a group now. */
    groupNicknameUpdated: { groupId: Id, nickname: string }
    /** An owner or admin has deleted messages of a member; with `isAllSelected` all that the member wrote. */
    groupChatHistoryDeleted: { groupId: Id, userId?: Id, isAllSelected: boolean, deletedLogIds: Id[] }
  }
}
