import { readonly, ref, watch } from 'vue'
import { chatSocket } from '@/realtime/socket'
import type { Room } from './room'

/** In ms: a line that comes back sooner isn't missed by anybody. */
const PATIENCE = 3000

/** Whether the line to the server has been down for a while. Looks every second: not everything that ends a line tells so. */
export function useLineState(room: Room) {
  const isDown = ref(false)

  watch(() => room.visible, (visible, _, stopWith) => {
    if (!visible) return
    let heardAt = performance.now()
    const timer = setInterval(() => {
      if (chatSocket.isConnected) heardAt = performance.now()
      isDown.value = performance.now() - heardAt > PATIENCE
    }, 1000)
    stopWith(() => clearInterval(timer))
  }, { immediate: true })

  return readonly(isDown)
}
