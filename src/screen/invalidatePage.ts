import { emitAppEvent } from '@/platform/events'
import { isOutcomeUnknown, isRefusal } from '@/session/errors'

/**
 * Reloads the page after a refused request, because its data was stale, and after one with an unknown outcome, which may have changed
 * the data.
 */
export function invalidatePage(error: unknown) {
  if (isRefusal(error) || isOutcomeUnknown(error)) emitAppEvent('page_invalidated')
}
