import { onAppEvent } from '@/platform/events'
import { WITHDRAWN } from './content'

/**
 * Runs `hear` with the ids of messages that were withdrawn or deleted by an admin. Use this where messages are shown
 * outside their chat. Returns a function that stops listening.
 */
export function onGone(hear: (ids: readonly string[]) => void) {
  const stops = [
    onAppEvent('revoke', ({ log_id }) => hear([String(log_id)])),
    onAppEvent('chat', ({ msn, msn_type }) => { if (msn_type === WITHDRAWN) hear([String(msn)]) }), // in groups, a withdrawal is a message
    onAppEvent('groupChatHistoryDeleted', ({ deletedLogIds }) => hear(deletedLogIds.map(String))),
  ]
  return () => { for (const stop of stops) stop() }
}
