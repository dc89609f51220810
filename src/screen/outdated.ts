import { emitAppEvent, useAppEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { isRefusal } from '@/session/errors'
import type { RequestError } from '@/session/errors'

declare module '@/platform/events' {
  interface AppEvents {
    /** The page in sight may no longer show what is so. */
    page_outdated: void
  }
}

/** What the server refuses, the page had offered: it was out of date. What nobody knows the end of may have changed it. */
export function tellOutdated(error: unknown) {
  const { unknown, mayBeDone } = Object(error) as Partial<RequestError>
  if (isRefusal(error) || unknown || mayBeDone) emitAppEvent('page_outdated')
}

/** Runs then, for all that the page shows. */
export function useOutdated(read: () => unknown) {
  const { visible } = usePage()
  useAppEvent('page_outdated', () => { if (visible.value) read() })
}
