import { onScopeDispose } from 'vue'
import { createAuthSessionRequestGuard } from '@/session/authSession'

/**
 * Detects stale replies: after a newer request, a login change or unmount.
 * `start()` returns a function that tells whether the reply is still wanted.
 */
export function useStaleGuard() {
  const guard = createAuthSessionRequestGuard()
  let isUnmounted = false
  let latestRequestNumber = 0
  onScopeDispose(() => {
    isUnmounted = true
  })

  return {
    start() {
      const ticket = guard.begin() // makes earlier tickets stale
      const requestNumber = ++latestRequestNumber
      const isCurrent = () => !isUnmounted && guard.isCurrent(ticket)
      /** No newer request has started, but the login has changed: the request has to be sent again. */
      const isOutdatedByLogin = () => !isUnmounted && requestNumber === latestRequestNumber && !isCurrent()
      return Object.assign(isCurrent, { isOutdatedByLogin })
    },
    /** Makes all replies stale that are still under way. */
    cancel() {
      latestRequestNumber += 1
      guard.invalidate()
    },
  }
}
