import { computed } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useClock } from '@/ui/useClock'

/** Milliseconds between two reloads of visible prices. */
const POLLING_INTERVAL = 15_000
/**
 * Milliseconds after which prices are marked as outdated, for example when the phone has just woken up and newer ones
 * are still loading.
 */
const MAX_AGE = 120_000

/**
 * Reloads regularly while the page is visible, and at once on return if the last reload was longer ago than the
 * interval.
 */
export function usePolling(load: () => unknown) {
  let lastLoadTime = Date.now()
  let isLoading = false
  async function refresh() {
    if (isLoading) return // on a slow connection, each request would cancel the one before
    isLoading = true
    lastLoadTime = Date.now()
    try {
      await load()
    } finally {
      isLoading = false
    }
  }
  whilePageShows(() => {
    if (Date.now() - lastLoadTime > POLLING_INTERVAL) void refresh()
    const timer = setInterval(refresh, POLLING_INTERVAL)
    return () => clearInterval(timer)
  })
}

/** Time of the data in milliseconds, if they are outdated or couldn't be reloaded. Otherwise undefined. */
export function useOutdatedSince(getTime: () => number | undefined, hasFailed: () => boolean) {
  const clock = useClock()
  return computed(() => {
    const time = getTime()
    return time && (hasFailed() || clock.value - time > MAX_AGE) ? time : undefined
  })
}
