import { computed, ref } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { chatSocket } from './socket'

/** Milliseconds. A shorter interruption isn't shown. */
const OUTAGE_DELAY = 3000

/** Whether the chat has been disconnected for a while, so that the page may show old data. */
export function useConnectionLost() {
  const store = useAppStore()
  const agreed = useConsent()
  const isDown = ref(false)

  // Checks every second, because not every lost connection causes an event.
  whilePageShows(() => {
    let lastConnectedAt = performance.now()
    const timer = setInterval(() => {
      if (chatSocket.isConnected) lastConnectedAt = performance.now()
      isDown.value = performance.now() - lastConnectedAt > OUTAGE_DELAY
    }, 1000)
    return () => clearInterval(timer)
  })
  // Without consent or a login, the chat isn't connected at all.
  return computed(() => isDown.value && agreed.value && store.isLogin)
}
