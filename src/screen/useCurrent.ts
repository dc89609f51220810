import { onScopeDispose } from 'vue'
import { createAuthSessionRequestGuard } from '@/session/authSession'

/**
 * For work that can be overtaken: by a newer request, another login, a page that is gone.
 * `begin()` answers whether this work is still wanted.
 */
export function useCurrent() {
  const guard = createAuthSessionRequestGuard()
  let gone = false
  onScopeDispose(() => { gone = true })

  return {
    begin() {
      const ticket = guard.begin()
      return () => !gone && guard.isCurrent(ticket)
    },
    cancel: () => guard.invalidate(),
  }
}
