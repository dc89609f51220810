/** In px from the first message: early enough that a page is there before the reader is. */
const NEAR = 400
const AWAY = 460

/**
 * Decides when a reader who scrolls up needs older messages: once on each way to the top, however much the finger
 * trembles there. A page that brought something counts as a new way. So a page that failed is asked for again only
 * when the reader comes back, and never in a loop.
 */
export function createHistoryGate() {
  let open = true
  return {
    /** Answers whether to ask now. */
    approach(distance: number, busy: boolean) {
      if (busy) return false
      if (distance > AWAY) open = true
      if (distance > NEAR || !open) return false
      open = false
      return true
    },
    reopen() { open = true },
  }
}
