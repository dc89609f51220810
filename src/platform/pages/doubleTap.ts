import { topLayer } from './page'
import { topPage } from './stack'

/** Milliseconds and pixels: the largest distance between two taps that count as a double tap. */
const DOUBLE_TAP_TIME = 300
const DOUBLE_TAP_DISTANCE = 30

let isSecond = false

/** For click handlers: whether this is the second tap of a double tap. Some users tap everything twice, and mean one tap: it must not undo the first one. */
export const isSecondTap = () => isSecond

/** Checkboxes, switches and buttons that a second tap would switch back. */
const TOGGLES = '[type=checkbox], [role=checkbox], [aria-pressed], [aria-expanded]'

/**
 * Ignores the second tap of a double tap if the first one has opened or closed a page or a sheet, because it was meant for what was there
 * before. Also ignores it on the same checkbox, switch or the like.
 */
export function dropSecondTaps() {
  let firstTap = { time: -Infinity, x: 0, y: 0, view: undefined as unknown, control: undefined as unknown }
  /** After a tap on a label, the browser also clicks this control. */
  let labelledControl: EventTarget | null = null

  window.addEventListener('click', (event) => {
    const { timeStamp: time, clientX: x, clientY: y, detail, target } = event
    const isSameTap = target !== null && target === labelledControl
    labelledControl = null
    if (isSameTap) return
    isSecond = detail > 0 && time - firstTap.time < DOUBLE_TAP_TIME && Math.hypot(x - firstTap.x, y - firstTap.y) < DOUBLE_TAP_DISTANCE
    if (!detail) return // a click by keyboard

    const view = topLayer() ?? topPage()
    const element = target instanceof Element ? target.closest('a, button, input, label') : null
    const control = element instanceof HTMLLabelElement ? element.control : element
    const wouldUndo = control === firstTap.control && control?.matches(TOGGLES)
    if (isSecond && (view !== firstTap.view || wouldUndo)) {
      event.stopPropagation()
      event.preventDefault()
      return
    }
    firstTap = { time, x, y, view, control }
    if (control !== element) labelledControl = control
  }, { capture: true })
}
