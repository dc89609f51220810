interface Way { x: number, y: number }

/** In px: what a finger may tremble during a tap. */
const TREMBLE = 6

/**
 * For a button that floats and can be dragged out of the way. `grab` is asked when a finger comes down and answers with
 * what follows it.
 *
 * Only the beginning of a touch and its moves are heard. For pointers, or for the end of a touch, the browser would
 * report every step of every finger on the page, also of those that scroll the list beneath.
 */
export function useDrag(grab: () => (way: Way) => void) {
  let from: Way
  let follow: (way: Way) => void
  let dragged = false

  const heard = {
    touchstart({ targetTouches }: TouchEvent) {
      const { clientX: x, clientY: y } = targetTouches[0]!
      from = { x, y }
      follow = grab()
      dragged = false
    },
    touchmove({ targetTouches }: TouchEvent) {
      const { clientX, clientY } = targetTouches[0]!
      const way = { x: clientX - from.x, y: clientY - from.y }
      dragged ||= Math.hypot(way.x, way.y) > TREMBLE
      if (dragged) follow(way)
    },
  }

  /** To be asked at a click: what ends a drag is no tap. */
  function isTap() {
    const tapped = !dragged
    dragged = false
    return tapped
  }

  return { heard, isTap }
}
