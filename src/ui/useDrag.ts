interface Way { x: number, y: number }

/** Pixels that a finger may move during a tap. */
const TREMBLE = 6

/**
 * For a floating button that the user can drag away. `grab` runs when a touch begins, and returns a function that follows the finger.
 *
 * Listens only to `touchstart` and `touchmove`. With pointer events, or `touchend`, the browser would report every movement of every
 * finger on the page, also while a list scrolls.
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

  /** Call it on a click. Returns `false` after a drag. */
  function isTap() {
    const tapped = !dragged
    dragged = false
    return tapped
  }

  return { heard, isTap }
}
