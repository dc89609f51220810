import { getActivePinia } from 'pinia'
import { useAppStore } from './store'

/** The login under which some work began. The user may have signed out or switched when it ends. */
export interface AuthSessionSnapshot {
  readonly uid: string
  readonly token: string
}

interface AuthSessionTicket {
  readonly session: AuthSessionSnapshot
  /** How many login changes there were before. */
  readonly generation: number
  /** Names requests that replace one another, such as those for one list. */
  readonly channel: string
  /** The number of the request in its channel. */
  readonly revision: number
}

export function getAuthSessionSnapshot(): AuthSessionSnapshot {
  const { uid, token } = getActivePinia() ? useAppStore() : { uid: null, token: null } // some tests run without a store
  return Object.freeze({ uid: String(uid ?? ''), token: token ?? '' })
}

export const isSameAuthSession = (one?: AuthSessionSnapshot, other?: AuthSessionSnapshot) =>
  Boolean(one && other) && one!.uid === other!.uid && one!.token === other!.token

/**
 * Issues tickets for requests. Only the newest ticket of a channel is current, and none after a login change.
 * `useStaleGuard` needs only the default channel.
 */
export function createAuthSessionRequestGuard() {
  let session = getAuthSessionSnapshot()
  let generation = 0
  const revisions = new Map<string, number>()

  /** Makes all tickets stale if the login has changed. Returns whether it has. */
  function sync() {
    const currentSession = getAuthSessionSnapshot()
    if (isSameAuthSession(session, currentSession)) return false
    session = currentSession
    generation += 1
    revisions.clear()
    return true
  }

  function increaseRevision(channel: string) {
    const revision = (revisions.get(channel) ?? 0) + 1
    revisions.set(channel, revision)
    return revision
  }

  return Object.freeze({
    sync,
    /** Issues a ticket, which makes the channel's earlier ones stale. */
    begin(channelName?: string): AuthSessionTicket {
      sync()
      const channel = channelName || 'default'
      return Object.freeze({ session, generation, channel, revision: increaseRevision(channel) })
    },
    isCurrent(ticket?: AuthSessionTicket) {
      sync()
      return (
        ticket !== undefined && ticket.generation === generation && ticket.revision === revisions.get(ticket.channel)
      )
    },
    /** Makes the channel's tickets stale without issuing a new one. */
    invalidate(channelName?: string) {
      increaseRevision(channelName || 'default')
    },
  })
}
