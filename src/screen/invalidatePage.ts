import { emitAppEvent } from '@/platform/events'
import { isRefusal } from '@/session/errors'
import type { RequestError } from '@/session/errors'

/**
 * Reloads the page after a refused request, because its data was stale, and after one with an unknown outcome, which may have changed
 * the data.
 */
export function invalidatePage(error: unknown) {
  const { unknown, maybeApplied } = Object(error) as Partial<RequestError>
  if (isRefusal(error) || unknown || maybeApplied) emitAppEvent('page_invalidated')
}
