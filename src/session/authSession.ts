import { getActivePinia } from 'pinia'
import { useAppStore } from './store'

/**
 * Work can finish after the person has signed out, or after somebody else has signed in.
 * These tell whether the login that it began under is still the one.
 */
export interface AuthSessionSnapshot {
  readonly uid: string
  readonly token: string
}

interface AuthSessionTicket {
  readonly session: AuthSessionSnapshot
  readonly generation: number
  readonly channel: string
  readonly revision: number
}

export function getAuthSessionSnapshot(): AuthSessionSnapshot {
  const { uid, token } = getActivePinia() ? useAppStore() : { uid: null, token: null }
  return Object.freeze({ uid: String(uid ?? ''), token: token ?? '' })
}

export const isSameAuthSession = (one?: AuthSessionSnapshot, other?: AuthSessionSnapshot) =>
  Boolean(one && other) && one!.uid === other!.uid && one!.token === other!.token

/** Hands out tickets: only the newest of a channel, within the same login, may still act on its result. */
export function createAuthSessionRequestGuard() {
  let session = getAuthSessionSnapshot()
  let generation = 0
  const revisions = new Map<string, number>()

  function sync() {
    const now = getAuthSessionSnapshot()
    if (isSameAuthSession(session, now)) return false
    session = now
    generation += 1
    revisions.clear()
    return true
  }

  function raise(channel: string) {
    const revision = (revisions.get(channel) ?? 0) + 1
    revisions.set(channel, revision)
    return revision
  }

  return Object.freeze({
    sync,
    begin(name?: string): AuthSessionTicket {
      sync()
      const channel = name || 'default'
      return Object.freeze({ session, generation, channel, revision: raise(channel) })
    },
    isCurrent(ticket?: AuthSessionTicket) {
      sync()
      return ticket !== undefined
        && ticket.generation === generation
        && ticket.revision === revisions.get(ticket.channel)
    },
    /** Voids the tickets that are out; nothing new begins. */
    invalidate(name?: string) {
      raise(name || 'default')
    },
  })
}
