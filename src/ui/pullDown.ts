import { ref } from 'vue'
import type { Ref } from 'vue'
import { onPull } from './pull'

/** Pixels: how far the list has to be pulled for a refresh. */
const FAR = 60
const RESISTANCE = 0.45

export type PullState = 'idle' | 'held' | 'ready' | 'refreshing'

/** Pull-to-refresh for a scroller. The space above stays open until `refresh` has settled. */
export function usePullDown(scroller: Readonly<Ref<HTMLElement | null | undefined>>, refresh: () => Promise<unknown>, may?: () => boolean) {
  /** Pixels. */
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
