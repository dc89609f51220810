import { ref } from 'vue'

/** Milliseconds by which the server's clock is ahead of the phone's. */
const clockOffset = ref(0)
let lastServerTime = 0

/**
 * Milliseconds. Replies have their time in whole seconds and may take long. Smaller differences are ignored, so that no
 * countdown jumps.
 */
const MIN_DIFFERENCE = 3000

/** Takes the `Date` header of a reply. */
export function syncServerTime(date: string | null) {
  const time = Date.parse(date ?? '')
  if (!time) return
  lastServerTime = time
  if (Math.abs(time - getServerTime()) > MIN_DIFFERENCE) clockOffset.value = time - Date.now()
}

/** Milliseconds. The last time that the server has sent in this run, or 0. It never depends on the phone's clock. */
export const getLastServerTime = () => lastServerTime

/** Milliseconds. The server's clock decides when sales, orders and cards end, and the phone's may be an hour slow. */
export const getServerTime = () => Date.now() + clockOffset.value
