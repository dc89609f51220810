import { onAppEvent } from '@/platform/events'
import { WITHDRAWN } from './content'

/**
 * Calls `callback` with the ids of messages that were withdrawn or deleted by an admin. Use this where messages are
 * shown outside their chat. Returns a function that stops listening.
 */
export function onMessagesRemoved(callback: (ids: readonly string[]) => void) {
  const unsubscribes = [
    onAppEvent('revoke', ({ log_id }) => callback([String(log_id)])),
    // In groups, a withdrawal is a message, with the withdrawn one's id as its text.
    onAppEvent('chat', ({ msn, msn_type }) => {
      if (msn_type === WITHDRAWN) callback([String(msn)])
    }),
    onAppEvent('groupChatHistoryDeleted', ({ deletedLogIds }) => callback(deletedLogIds.map(String))),
  ]
  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe()
  }
}
