import { onScopeDispose } from 'vue'
import { createAuthSessionRequestGuard } from '@/session/authSession'

/**
 * For work that can be overtaken: by a newer request, another login, a page that is gone.
 * `begin()` answers whether this work is still wanted.
 */
export function useCurrent() {
  const guard = createAuthSessionRequestGuard()
  let gone = false
  let newest = 0
  onScopeDispose(() => { gone = true })

  return {
    begin() {
      const ticket = guard.begin()
      const place = ++newest
      const isWanted = () => !gone && guard.isCurrent(ticket)
      /** Nothing but the login has changed since: the same has to be asked for again. */
      const isOutdatedByLogin = () => !gone && place === newest && !isWanted()
      return Object.assign(isWanted, { isOutdatedByLogin })
    },
    cancel() {
      newest += 1
      guard.invalidate()
    },
  }
}
