import { whilePageShows } from '@/platform/pages'

/** In ms: as long as somebody looks, prices are never much older. */
const FRESH = 15_000

/** Loads again and again while the page is in sight, and at once when somebody comes back to old prices. */
export function useFresh(load: () => unknown) {
  let last = Date.now()
  function refresh() {
    last = Date.now()
    void load()
  }
  whilePageShows(() => {
    if (Date.now() - last > FRESH) refresh()
    const timer = setInterval(refresh, FRESH)
    return () => clearInterval(timer)
  })
}
