import { watch } from 'vue'
import type { Ref } from 'vue'
import { watchScrolling } from '@/platform/scrolling'
import { onTouchEnd } from './onTouchEnd'

/** Pixels that a finger may move before its direction is clear. */
const DIRECTION_TOLERANCE = 4

interface Pull {
  canStart?: () => boolean
  /** Pixels that the finger has moved down. */
  move: (distance: number) => void
  /** `speed` is in pixels per millisecond. If the system cancels the touch, both are 0. */
  end: (distance: number, speed: number) => void
}

/** Reports when a finger pulls an element down, if nothing under the finger can scroll further up. */
export function onPull(element: Readonly<Ref<HTMLElement | null | undefined>>, { canStart, move, end }: Pull) {
  let start: { x: number; y: number; time: number } | undefined
  /** Missing until it is clear that the finger pulls down. */
  let distance: number | undefined

  function onStart(event: TouchEvent) {
    start = distance = undefined
    if (event.touches.length > 1 || canStart?.() === false || isScrolled(event.target as Element, element.value!))
      return
    const { clientX: x, clientY: y } = event.touches[0]!
    start = { x, y, time: event.timeStamp }
    onTouchEnd(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    if (!start) return
    const { clientX, clientY } = event.touches[0]!
    const across = Math.abs(clientX - start.x)
    const down = clientY - start.y
    const isPulling = distance !== undefined
    if (!isPulling && Math.max(across, Math.abs(down)) < DIRECTION_TOLERANCE) return
    if (!isPulling && across > down) {
      start = undefined // the user is scrolling
      return
    }
    event.preventDefault()
    event.stopPropagation() // elements around this one don't scroll
    distance = Math.max(0, down)
    move(distance)
  }

  function onEnd({ type, timeStamp }: Event) {
    if (start && distance !== undefined) {
      if (type === 'touchend') end(distance, distance / (timeStamp - start.time))
      else end(0, 0)
    }
    start = distance = undefined
  }

  function listenToTouches(scroller: HTMLElement) {
    const controller = new AbortController()
    const { signal } = controller
    scroller.addEventListener('touchstart', onStart, { passive: true, signal })
    scroller.addEventListener('touchmove', onMove, { passive: false, signal })
    return () => controller.abort()
  }

  watch(
    element,
    (scroller, _, onCleanup) => {
      if (!scroller) return
      let stopListening: (() => void) | undefined
      /** Listens only at the top, because touch listeners slow down scrolling. */
      function listenAtTop() {
        if (scroller!.scrollTop <= 0) {
          stopListening ??= listenToTouches(scroller!)
        } else {
          stopListening?.()
          stopListening = undefined
        }
      }
      listenAtTop()
      const stopWatching = watchScrolling(scroller, listenAtTop)
      onCleanup(() => {
        stopListening?.()
        stopWatching()
      })
    },
    { flush: 'post', immediate: true },
  )
}

/** Whether the touched element, or one around it up to `outermost`, is scrolled down. */
function isScrolled(touched: Element | null, outermost: Element): boolean {
  if (!touched) return false
  if (touched.scrollTop > 0) return true
  return touched !== outermost && isScrolled(touched.parentElement, outermost)
}
