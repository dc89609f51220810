import type { ChatSessionRow } from '@/domain/messages/conversationRow'

/** Whether the last message in the group is a join request that the user may approve. */
export const hasJoinRequest = ({ lastMessage, role }: ChatSessionRow) =>
  lastMessage.is_system === 1 &&
  lastMessage.system_event === 'group_join_apply' &&
  (role === 'owner' || role === 'admin')
