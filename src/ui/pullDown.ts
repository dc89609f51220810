import { ref, watch } from 'vue'
import type { Ref } from 'vue'

const THRESHOLD = 60
const RESISTANCE = 0.45

/** Pulling a page down at its top refreshes it; the room above stays open until all answers are there. */
export function usePullDown(scroller: Readonly<Ref<HTMLElement | undefined>>, handlers: () => Set<() => unknown> | undefined) {
  const pulled = ref(0)
  const refreshing = ref(false)
  let from: number | undefined

  function onStart(event: TouchEvent) {
    from = handlers()?.size && !refreshing.value && scroller.value!.scrollTop <= 0 ? event.touches[0]!.clientY : undefined
  }

  function onMove(event: TouchEvent) {
    if (from === undefined) return
    const way = event.touches[0]!.clientY - from
    if (way <= 0 && !pulled.value) {
      from = undefined
      return
    }
    event.preventDefault()
    pulled.value = Math.max(0, way * RESISTANCE)
  }

  async function onEnd() {
    if (from === undefined) return
    from = undefined
    if (pulled.value >= THRESHOLD) {
      refreshing.value = true
      pulled.value = THRESHOLD
      await Promise.allSettled([...handlers()!].map(refresh => refresh()))
      refreshing.value = false
    }
    pulled.value = 0
  }

  watch(scroller, (element, _, stopWith) => {
    if (!element || !handlers()) return
    const options = { passive: false }
    element.addEventListener('touchstart', onStart, { passive: true })
    element.addEventListener('touchmove', onMove, options)
    element.addEventListener('touchend', onEnd)
    element.addEventListener('touchcancel', onEnd)
    stopWith(() => {
      element.removeEventListener('touchstart', onStart)
      element.removeEventListener('touchmove', onMove)
      element.removeEventListener('touchend', onEnd)
      element.removeEventListener('touchcancel', onEnd)
    })
  }, { flush: 'post', immediate: true })

  return { pulled, refreshing }
}
