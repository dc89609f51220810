import { whilePageShows } from '@/platform/pages'

/** In ms: as long as somebody looks, prices are never much older. */
const FRESH = 15_000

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
