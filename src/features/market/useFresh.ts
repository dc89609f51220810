import { computed } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useClock } from '@/ui/useClock'

/** In ms: as long as somebody looks, prices are never much older. */
const FRESH = 15_000
/** Older ones say so, from the first moment in which the phone is awake again. */
const OLD = 120_000

/** Loads again and again while the page is in sight, and at once when somebody comes back to old prices. */
export function useFresh(load: () => unknown) {
  let last = Date.now()
  let running = false
  async function refresh() {
    if (running) return // on a slow line each would overtake the one before, and none would arrive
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

/** When prices were true, in ms, if that is some minutes ago, or if nothing newer can be had. */
export function useLate(at: () => number | undefined, hasFailed: () => boolean) {
  const clock = useClock()
  return computed(() => {
    const since = at()
    return since && (hasFailed() || clock.value - since > OLD) ? since : undefined
  })
}
