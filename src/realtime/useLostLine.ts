import { computed, ref } from 'vue'
import { whilePageShows } from '@/platform/pages'
import { useConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { chatSocket } from './socket'

/** In ms: a line that comes back sooner isn't missed by anybody. */
const PATIENCE = 3000

/** Whether nothing comes in, once it has lasted: what the page shows may be old. */
export function useLostLine() {
  const store = useAppStore()
  const agreed = useConsent()
  const isDown = ref(false)

  // Looks every second: not everything that ends a line tells so.
  whilePageShows(() => {
    let heardAt = performance.now()
    const timer = setInterval(() => {
      if (chatSocket.isConnected) heardAt = performance.now()
      isDown.value = performance.now() - heardAt > PATIENCE
    }, 1000)
    return () => clearInterval(timer)
  })
  return computed(() => isDown.value && agreed.value && store.isLogin)
}
