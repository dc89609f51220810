import { topLayer } from './page'
import { topPage } from './stack'

/** Milliseconds and pixels: the largest distance between two taps that count as a double tap. */
const DOUBLE_TAP_TIME = 300
const DOUBLE_TAP_DISTANCE = 30

/**
 * Some users tap everything twice. If the first tap has opened or closed a page or a sheet, the second one is ignored, because it was
 * meant for what was there before.
 */
export function dropSecondTaps() {
  let first = { at: -Infinity, x: 0, y: 0, view: undefined as unknown }
  window.addEventListener('click', (event) => {
    const { timeStamp: at, clientX: x, clientY: y, detail } = event
    if (!detail) return // a click by keyboard
    const view = topLayer() ?? topPage()
    const isSecond = at - first.at < DOUBLE_TAP_TIME && Math.hypot(x - first.x, y - first.y) < DOUBLE_TAP_DISTANCE
    if (!isSecond || view === first.view) {
      first = { at, x, y, view }
      return
    }
    event.stopPropagation()
    event.preventDefault()
  }, { capture: true })
}
