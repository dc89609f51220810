import { emitAppEvent, onAppEvent } from '@/platform/events'
import { topPage } from '@/platform/pages'
import { isOutcomeUnknown, isRefusal } from '@/session/errors'

/**
 * Reloads the page after a refused request, because its data was stale, and after one with an unknown outcome, which
 * may have changed the data.
 */
export function invalidatePage(error: unknown) {
  if (isRefusal(error) || isOutcomeUnknown(error)) emitAppEvent('page_invalidated')
}

/**
 * Runs an action of the user. If they leave the page before the server confirms a change, the page that they see by
 * then was loaded too early, and reloads. Requests that the app sends by itself, such as read marks, reload nothing.
 */
export async function invalidateIfLeft<Result>(action: () => Promise<Result>, page = topPage()): Promise<Result> {
  const stopListening = onAppEvent('change_confirmed', () => {
    if (topPage() !== page) emitAppEvent('page_invalidated')
  })
  try {
    return await action()
  } finally {
    stopListening()
  }
}
