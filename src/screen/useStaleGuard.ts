import { onScopeDispose } from 'vue'
import { createAuthSessionRequestGuard } from '@/session/authSession'

/**
 * Detects stale responses: after a newer request, a login change or unmount.
 * `start()` returns a function that tells whether the response is still wanted.
 */
export function useStaleGuard() {
  const guard = createAuthSessionRequestGuard()
  let isUnmounted = false
  let latestNumber = 0
  onScopeDispose(() => { isUnmounted = true })

  return {
    start() {
      const ticket = guard.begin()
      const requestNumber = ++latestNumber
      const isCurrent = () => !isUnmounted && guard.isCurrent(ticket)
      /** Only the login has changed since: the request has to be sent again. */
      const isOutdatedByLogin = () => !isUnmounted && requestNumber === latestNumber && !isCurrent()
      return Object.assign(isCurrent, { isOutdatedByLogin })
    },
    cancel() {
      latestNumber += 1
      guard.invalidate()
    },
  }
}
