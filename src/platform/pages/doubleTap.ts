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
  let firstTap = { time: -Infinity, x: 0, y: 0, view: undefined as unknown }
  window.addEventListener('click', (event) => {
    const { timeStamp: time, clientX: x, clientY: y, detail } = event
    if (!detail) return // a click by keyboard
    const view = topLayer() ?? topPage()
    const isSecondTap = time - firstTap.time < DOUBLE_TAP_TIME && Math.hypot(x - firstTap.x, y - firstTap.y) < DOUBLE_TAP_DISTANCE
    if (!isSecondTap || view === firstTap.view) {
      firstTap = { time, x, y, view }
      return
    }
    event.stopPropagation()
    event.preventDefault()
  }, { capture: true })
}
