import type { Id } from '@/api/parameters'
import { belongsToGroup, markRowAsRead } from './conversationRow'
import type { ChatSessionRow } from './conversationRow'

/** The conversation that was read. A group has a `group_id`, others a `service_user_id`. */
export interface ChatReadReceipt {
  isGroup?: true // only repeats that there is a `group_id`
  group_id?: Id
  service_user_id?: Id
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has read a conversation on this phone, and the server has confirmed it. */
    chat_read: ChatReadReceipt
    /** Lists reload their unread counts. */
    refresh_unread_count: void
  }
}

/** Clears the unread count of the conversation's row, in place. */
export function applyChatReadReceipt(rows: ChatSessionRow[], { group_id, service_user_id }: ChatReadReceipt) {
  const row = rows.find(group_id
    ? belongsToGroup(group_id)
    : one => service_user_id && String(one.service_user_id) === String(service_user_id))
  if (row) markRowAsRead(row)
}
