import { topLayer } from './page'
import { topPage } from './stack'

/** Milliseconds and pixels: the largest distance between two taps that count as a double tap. */
const SOON = 300
const NEAR = 30

/**
 * Some users tap everything twice. If the first tap has opened or closed a page or a sheet, the second one is ignored, because it was
 * meant for what was there before.
 */
export function dropSecondTaps() {
  let first = { at: -Infinity, x: 0, y: 0, seen: undefined as unknown }
  window.addEventListener('click', (event) => {
    const { timeStamp: at, clientX: x, clientY: y, detail } = event
    if (!detail) return // a click by keyboard
    const seen = topLayer() ?? topPage()
    const isSecond = at - first.at < SOON && Math.hypot(x - first.x, y - first.y) < NEAR
    if (!isSecond || seen === first.seen) {
      first = { at, x, y, seen }
      return
    }
    event.stopPropagation()
    event.preventDefault()
  }, { capture: true })
}
