import type { ChatSessionRow } from '@/domain/messages/conversationRow'

/** Whether the last thing in the group is that somebody asks to come in, and the person may answer. */
export const awaitsReview = ({ lastMessage, role }: ChatSessionRow) => lastMessage.is_system === 1
  && lastMessage.system_event === 'group_join_apply'
  && (role === 'owner' || role === 'admin')
