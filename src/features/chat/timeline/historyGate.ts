/**
 * Pixels to the first message. Within `LOAD_DISTANCE`, older messages are loaded once. Scrolling beyond
 * `RESET_DISTANCE` allows the next load.
 */
const LOAD_DISTANCE = 400
const RESET_DISTANCE = 460

/**
 * Decides when scrolling up loads older messages: once each time the user comes near the top, and again after a page
 * with new messages. So a failed request is repeated only when the user scrolls up again, never in a loop.
 */
export function createHistoryGate() {
  let isOpen = true
  return {
    shouldLoad(distance: number, isLoading: boolean) {
      if (isLoading) return false
      if (distance > RESET_DISTANCE) isOpen = true
      if (distance > LOAD_DISTANCE || !isOpen) return false
      isOpen = false
      return true
    },
    /** For a page with new messages. */
    reopen() { isOpen = true },
  }
}
