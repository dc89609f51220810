import { ref } from 'vue'
import type { Ref } from 'vue'
import { onPull } from './onPull'

/** Pixels: how far the list itself has to move for a refresh. */
const REFRESH_DISTANCE = 60
/** The list moves by this share of the finger's distance. */
const RESISTANCE = 0.45

/** `held`: pulled, but not far enough yet. `ready`: refreshes when the finger is lifted. */
export type PullState = 'idle' | 'held' | 'ready' | 'refreshing'

/** Pull-to-refresh for a scroller. The space above stays open until `refresh` has settled. */
export function usePullDown(
  scroller: Readonly<Ref<HTMLElement | null | undefined>>,
  refresh: () => Promise<unknown>,
  canStart?: () => boolean,
) {
  /** Pixels. */
  const pullHeight = ref(0)
  const state = ref<PullState>('idle')

  onPull(scroller, {
    canStart: () => state.value !== 'refreshing' && canStart?.() !== false,
    move(distance) {
      pullHeight.value = distance * RESISTANCE
      state.value = pullHeight.value < REFRESH_DISTANCE ? 'held' : 'ready'
    },
    async end(distance) {
      const isCancelled = distance === 0 // by the system
      if (!isCancelled && state.value === 'ready') {
        state.value = 'refreshing'
        pullHeight.value = REFRESH_DISTANCE
        await Promise.allSettled([refresh()])
      }
      state.value = 'idle'
      pullHeight.value = 0
    },
  })

  return { pullHeight, state }
}
