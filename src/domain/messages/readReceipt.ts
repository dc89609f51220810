import type { Id } from '@/api/parameters'
import { belongsToGroup, markRowAsRead } from './conversationRow'
import type { ChatSessionRow } from './conversationRow'

/** The conversation that was read. A group has a `group_id`, others a `service_user_id`. */
export interface ChatReadReceipt {
  isGroup?: true // only repeats that there is a `group_id`
  group_id?: Id
  service_user_id?: Id
  /** The newest message that the user has seen. */
  last_log_id?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has read a conversation on this phone, and the server has confirmed it. */
    chat_read: ChatReadReceipt
    /** Lists reload their unread counts. */
    refresh_unread_count: void
  }
}

/**
 * Clears the unread count of the conversation's row, in place. Returns false if the row has a newer message, which may
 * have arrived after the others were marked: then only the server knows the count.
 */
export function applyChatReadReceipt(
  rows: ChatSessionRow[],
  { group_id, service_user_id, last_log_id = Infinity }: ChatReadReceipt,
) {
  const isPartner = (row: ChatSessionRow) =>
    Boolean(service_user_id) && String(row.service_user_id) === String(service_user_id)
  const row = rows.find(group_id ? belongsToGroup(group_id) : isPartner)
  if (row && row.unreadCount > 0 && row.lastLogId > last_log_id) return false
  if (row) markRowAsRead(row)
  return true
}
