import { watch } from 'vue'
import type { Ref } from 'vue'
import { watchScrolling } from '@/platform/scrolling'
import { whenLifted } from './whenLifted'

/** Pixels that a finger may move before its direction is clear. */
const TREMBLE = 4

interface Pull {
  may?: () => boolean
  /** Pixels that the finger has moved down. */
  move: (way: number) => void
  /** `speed` is in pixels per millisecond. If the system cancels the touch, both are 0. */
  end: (way: number, speed: number) => void
}

/** Reports when a finger pulls an element down, if nothing under the finger can scroll further up. */
export function onPull(element: Readonly<Ref<HTMLElement | null | undefined>>, { may, move, end }: Pull) {
  let from: { x: number, y: number, at: number } | undefined
  let way: number | undefined

  function onStart(event: TouchEvent) {
    from = way = undefined
    if (event.touches.length > 1 || may?.() === false || isScrolled(event.target as Element, element.value!)) return
    const { clientX: x, clientY: y } = event.touches[0]!
    from = { x, y, at: event.timeStamp }
    whenLifted(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    if (!from) return
    const { clientX, clientY } = event.touches[0]!
    const across = Math.abs(clientX - from.x)
    const down = clientY - from.y
    if (way === undefined) {
      if (Math.max(across, Math.abs(down)) < TREMBLE) return
      if (across > down) from = undefined // the user is scrolling
      if (!from) return
    }
    event.preventDefault()
    event.stopPropagation() // elements around this one don't scroll
    way = Math.max(0, down)
    move(way)
  }

  function onEnd({ type, timeStamp }: Event) {
    if (from && way !== undefined) {
      if (type === 'touchend') end(way, way / (timeStamp - from.at))
      else end(0, 0)
    }
    from = way = undefined
  }

  watch(element, (now, _, stopWith) => {
    if (!now) return
    let listens = false
    function listen(toTouches: boolean) {
      if (toTouches === listens) return
      listens = toTouches
      const change = toTouches ? 'addEventListener' : 'removeEventListener'
      now![change]('touchstart', onStart as EventListener, { passive: true })
      now![change]('touchmove', onMove as EventListener, { passive: false })
    }
    /** Listens only at the top, because touch listeners slow down scrolling. */
    const listenAtTop = () => listen(now.scrollTop <= 0)
    listenAtTop()
    const stopWatching = watchScrolling(now, listenAtTop)
    stopWith(() => {
      listen(false)
      stopWatching()
    })
  }, { flush: 'post', immediate: true })
}

function isScrolled(inside: Element, limit: Element) {
  for (let one: Element | null = inside; one; one = one === limit ? null : one.parentElement) if (one.scrollTop > 0) return true
  return false
}
