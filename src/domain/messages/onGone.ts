import { onAppEvent } from '@/platform/events'
import { WITHDRAWN } from './content'

/**
 * Something that was said was taken back, or an admin has deleted it: whoever shows it elsewhere than in its chat lets go
 * of it. `hear` gets the numbers of the messages. Answers how to stop.
 */
export function onGone(hear: (ids: readonly string[]) => void) {
  const stops = [
    onAppEvent('revoke', ({ log_id }) => hear([String(log_id)])),
    onAppEvent('chat', ({ msn, msn_type }) => { if (msn_type === WITHDRAWN) hear([String(msn)]) }), // in groups it is a message of its own
    onAppEvent('groupChatHistoryDeleted', ({ deletedLogIds }) => hear(deletedLogIds.map(String))),
  ]
  return () => { for (const stop of stops) stop() }
}
