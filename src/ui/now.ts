import { ref, watch } from 'vue'
import { appInFront } from '@/platform/lifecycle'
import { getServerTime } from '@/platform/serverTime'

const drawn = ref(0)
let midnight: ReturnType<typeof setTimeout> | undefined

function drawAnew() {
  drawn.value += 1
  clearTimeout(midnight)
  const now = getServerTime()
  midnight = setTimeout(drawAnew, new Date(now).setHours(24, 0, 1) - now)
}

watch(appInFront, (front) => { if (front) drawAnew() }, { immediate: true })

/** The time in ms, for words such as 昨天: what a view writes with it is written anew at midnight, and when the app comes back. */
export function getNow() {
  void drawn.value
  return getServerTime()
}
