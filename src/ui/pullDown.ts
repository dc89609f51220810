import { ref } from 'vue'
import type { Ref } from 'vue'
import { onPull } from './pull'

/** In px: how far the room above has to open before letting go refreshes. */
const FAR = 60
const RESISTANCE = 0.45

export type PullState = 'idle' | 'held' | 'ready' | 'refreshing'

/** Pulling what scrolls down at its top refreshes it; the room above stays open until `refresh` has answered. */
export function usePullDown(scroller: Readonly<Ref<HTMLElement | null | undefined>>, refresh: () => Promise<unknown>, may?: () => boolean) {
  /** In px. */
  const pulled = ref(0)
  const state = ref<PullState>('idle')

  onPull(scroller, {
    may: () => state.value !== 'refreshing' && may?.() !== false,
    move(way) {
      pulled.value = way * RESISTANCE
      state.value = pulled.value < FAR ? 'held' : 'ready'
    },
    async end(way) {
      if (way && state.value === 'ready') {
        state.value = 'refreshing'
        pulled.value = FAR
        await Promise.allSettled([refresh()])
      }
      state.value = 'idle'
      pulled.value = 0
    },
  })

  return { pulled, state }
}
