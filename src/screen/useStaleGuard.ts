import { onScopeDispose } from 'vue'
import { createAuthSessionRequestGuard } from '@/session/authSession'

/**
 * Detects stale responses: after a newer request, a login change or unmount.
 * `start()` returns a function that tells whether the response is still wanted.
 */
export function useStaleGuard() {
  const guard = createAuthSessionRequestGuard()
  let gone = false
  let newest = 0
  onScopeDispose(() => { gone = true })

  return {
    start() {
      const ticket = guard.begin()
      const place = ++newest
      const isWanted = () => !gone && guard.isCurrent(ticket)
      /** Only the login has changed since: the request has to be sent again. */
      const isOutdatedByLogin = () => !gone && place === newest && !isWanted()
      return Object.assign(isWanted, { isOutdatedByLogin })
    },
    cancel() {
      newest += 1
      guard.invalidate()
    },
  }
}
