import { computed, ref } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { chatSocket } from './socket'

/** Milliseconds. A shorter interruption isn't shown. */
const OUTAGE_DELAY = 3000

/** Shared by all pages, so that the notice stays while the user goes from one to another. */
const isDown = ref(false)

/** Whether the chat has been disconnected for a while, so that the page may show old data. */
export function useConnectionLost() {
  const store = useAppStore()
  const agreed = useConsent()
  const isConnectionExpected = computed(() => agreed.value && store.isLogin)

  // Checks every second, because not every lost connection causes an event.
  whilePageShows(() => {
    let lastConnectedAt = isDown.value ? -Infinity : performance.now()
    function check() {
      if (chatSocket.isConnected || !isConnectionExpected.value) lastConnectedAt = performance.now()
      isDown.value = performance.now() - lastConnectedAt > OUTAGE_DELAY
    }
    check()
    const timer = setInterval(check, 1000)
    return () => clearInterval(timer)
  })
  return computed(() => isDown.value && isConnectionExpected.value)
}
