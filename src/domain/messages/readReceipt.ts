import type { Id } from '@/api/parameters'
import { isOfGroup, markRead } from './conversationRow'
import type { ChatSessionRow } from './conversationRow'

/** Says which conversation has been read; an empty one names none. */
export interface ChatReadReceipt {
  isGroup?: true
  group_id?: Id
  service_user_id?: Id
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The person has read a conversation on this phone, and the server knows. */
    chat_read: ChatReadReceipt
    /** The lists should ask for their unread counts again. */
    refresh_unread_count: void
  }
}

/** Takes the unread marks off the conversation's row, in place. */
export function applyChatReadReceipt(rows: ChatSessionRow[], { group_id, service_user_id }: ChatReadReceipt) {
  const row = rows.find(group_id
    ? isOfGroup(group_id)
    : one => service_user_id && String(one.service_user_id) === String(service_user_id))
  if (row) markRead(row)
}
