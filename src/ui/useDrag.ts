interface Offset {
  x: number
  y: number
}

/** Pixels that a finger may move during a tap. */
const TAP_TOLERANCE = 6

/**
 * For a floating button that the user can drag away. `startDrag` runs when a touch begins, and returns a function that
 * gets each offset of the finger from there.
 *
 * Listens only to `touchstart` and `touchmove`: for these, Chrome passes on only the touches that begin on the button.
 * With pointer events, or `touchend`, it would pass on those of the whole page, also while a list scrolls.
 */
export function useDrag(startDrag: () => (offset: Offset) => void) {
  let start: Offset
  let onDrag: (offset: Offset) => void
  let dragged = false

  const listeners = {
    touchstart({ targetTouches }: TouchEvent) {
      const { clientX: x, clientY: y } = targetTouches[0]!
      start = { x, y }
      onDrag = startDrag()
      dragged = false
    },
    touchmove({ targetTouches }: TouchEvent) {
      const { clientX, clientY } = targetTouches[0]!
      const offset = { x: clientX - start.x, y: clientY - start.y }
      dragged ||= Math.hypot(offset.x, offset.y) > TAP_TOLERANCE
      if (dragged) onDrag(offset)
    },
  }

  /** Call it once per click. Returns `false` after a drag. */
  function isTap() {
    const wasDragged = dragged
    dragged = false
    return !wasDragged
  }

  return { listeners, isTap }
}
