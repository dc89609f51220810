import { topLayer } from './page'
import { topPage } from './stack'

/** How close the second tap is to the first, in ms and px. */
const SOON = 300
const NEAR = 30

/**
 * Some people tap everything twice. When the first tap has opened or closed a page or a sheet, the second one is
 * dropped: nobody can have meant it for what is under the finger now.
 */
export function dropSecondTaps() {
  let first = { at: -Infinity, x: 0, y: 0, seen: undefined as unknown }
  window.addEventListener('click', (event) => {
    const { timeStamp: at, clientX: x, clientY: y, detail } = event
    if (!detail) return // a key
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
