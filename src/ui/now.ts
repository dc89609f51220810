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

/** Milliseconds, for relative times such as 昨天. Views that use it render again at midnight, and when the app returns to the foreground. */
export function getNow() {
  void drawn.value
  return getServerTime()
}
