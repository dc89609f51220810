/** Pixels from the first message: at `NEAR`, older ones are requested. Beyond `AWAY`, the next approach requests again. */
const NEAR = 400
const AWAY = 460

/**
 * Decides when scrolling up loads older messages: once each time the reader comes near the top, and again after a page
 * that had new messages. So a failed page is retried only when the reader comes back, never in a loop.
 */
export function createHistoryGate() {
  let open = true
  return {
    /** Returns whether to load now. */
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
