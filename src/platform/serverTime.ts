import { ref } from 'vue'

/** By how much the server's clock is ahead of the phone's, in ms. */
const lead = ref(0)
let told = 0

/** Answers tell it in whole seconds, and some travel long: no countdown should jump for that. */
const SMALL = 3000

/** Every answer says in its header when it was written. */
export function hearTime(date: string | null) {
  const time = Date.parse(date ?? '')
  if (!time) return
  told = time
  if (Math.abs(time - getServerTime()) > SMALL) lead.value = time - Date.now()
}

/** The last time that the server told in this run, in ms, and 0 before that. It is at least so late, whatever happens to the phone's clock. */
export const getToldTime = () => told

/** The time in ms by the clock that sales, orders and cards end by. The phone's own may be an hour slow. */
export const getServerTime = () => Date.now() + lead.value
