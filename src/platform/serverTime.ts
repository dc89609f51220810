import { ref } from 'vue'

/** Milliseconds by which the server's clock is ahead of the phone's. */
const lead = ref(0)
let told = 0

/** Milliseconds. Responses have their time in whole seconds and may take long. Smaller differences are ignored, so that no countdown jumps. */
const SMALL = 3000

/** Takes the `Date` header of a response. */
export function syncServerTime(date: string | null) {
  const time = Date.parse(date ?? '')
  if (!time) return
  told = time
  if (Math.abs(time - getServerTime()) > SMALL) lead.value = time - Date.now()
}

/** Milliseconds. The last time that the server has sent in this run, or 0. It never depends on the phone's clock. */
export const getToldTime = () => told

/** Milliseconds. The server's clock decides when sales, orders and cards end, and the phone's may be an hour slow. */
export const getServerTime = () => Date.now() + lead.value
