import { emitAppEvent } from '@/platform/events'
import { isRefusal } from '@/session/errors'
import type { RequestError } from '@/session/errors'

/** Reloads the page after a refused request: its data was stale. A request with an unknown outcome may have changed it. */
export function invalidatePage(error: unknown) {
  const { unknown, maybeApplied } = Object(error) as Partial<RequestError>
  if (isRefusal(error) || unknown || maybeApplied) emitAppEvent('page_invalidated')
}
