import { ref, watch } from 'vue'
import { isAppInForeground } from '@/platform/lifecycle'
import { getServerTime } from '@/platform/serverTime'

const refreshCount = ref(0)
let midnightTimer: ReturnType<typeof setTimeout> | undefined

function refresh() {
  refreshCount.value += 1
  clearTimeout(midnightTimer)
  const now = getServerTime()
  midnightTimer = setTimeout(refresh, new Date(now).setHours(24, 0, 1) - now) // a second after midnight
}

watch(
  isAppInForeground,
  isForeground => {
    if (isForeground) refresh()
  },
  { immediate: true },
)

/**
 * Milliseconds, for relative times such as 昨天. Views that use it render again at midnight, and when the app returns
 * to the foreground.
 */
export function getNow() {
  void refreshCount.value // makes the view depend on it
  return getServerTime()
}
