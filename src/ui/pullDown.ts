import { ref, watch } from 'vue'
import type { Ref } from 'vue'
import { whenLifted } from './whenLifted'

const THRESHOLD = 60
const RESISTANCE = 0.45

/** Pulling a page down at its top refreshes it; the room above stays open until all answers are there. */
export function usePullDown(scroller: Readonly<Ref<HTMLElement | undefined>>, handlers: () => Set<() => unknown> | undefined) {
  /** In px. */
  const pulled = ref(0)
  const state = ref<'idle' | 'held' | 'refreshing'>('idle')
  let from: { x: number, y: number } | undefined

  function onStart(event: TouchEvent) {
    if (event.touches.length > 1 || !handlers()?.size || state.value === 'refreshing' || scroller.value!.scrollTop > 0) return
    const { clientX: x, clientY: y } = event.touches[0]!
    from = { x, y }
    whenLifted(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    if (!from) return
    const { clientX, clientY } = event.touches[0]!
    const way = clientY - from.y
    if (state.value === 'idle' && Math.abs(clientX - from.x) > way) { // something beside or below is being scrolled
      from = undefined
      return
    }
    event.preventDefault()
    state.value = 'held'
    pulled.value = Math.max(0, way * RESISTANCE)
  }

  async function onEnd({ type }: Event) {
    from = undefined
    if (type === 'touchend' && pulled.value >= THRESHOLD) {
      state.value = 'refreshing'
      pulled.value = THRESHOLD
      await Promise.allSettled([...handlers()!].map(async refresh => refresh()))
    }
    state.value = 'idle'
    pulled.value = 0
  }

  watch(scroller, (element, _, stopWith) => {
    if (!element || !handlers()) return
    element.addEventListener('touchstart', onStart, { passive: true })
    element.addEventListener('touchmove', onMove, { passive: false })
    stopWith(() => {
      element.removeEventListener('touchstart', onStart)
      element.removeEventListener('touchmove', onMove)
    })
  }, { flush: 'post', immediate: true })

  return { pulled, state }
}
