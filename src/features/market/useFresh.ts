import { computed } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useClock } from '@/ui/useClock'

/** Milliseconds between two reloads of visible prices. */
const FRESH = 15_000
/** Milliseconds after which prices are marked as old, also right after the phone wakes up. */
const OLD = 120_000

/** Reloads regularly while the page is visible, and at once on return if the data are old. */
export function useFresh(load: () => unknown) {
  let last = Date.now()
  let running = false
  async function refresh() {
    if (running) return // on a slow connection, each request would cancel the one before
    running = true
    last = Date.now()
    try {
      await load()
    } finally {
      running = false
    }
  }
  whilePageShows(() => {
    if (Date.now() - last > FRESH) void refresh()
    const timer = setInterval(refresh, FRESH)
    return () => clearInterval(timer)
  })
}

/** Time of the data in milliseconds, if they are old or couldn't be reloaded. Otherwise undefined. */
export function useLate(at: () => number | undefined, hasFailed: () => boolean) {
  const clock = useClock()
  return computed(() => {
    const since = at()
    return since && (hasFailed() || clock.value - since > OLD) ? since : undefined
  })
}
