/** Pixels that a mouse may move during a click. */
const CLICK_TOLERANCE = 8
/** Milliseconds after which slides have reached their place, for browsers without the event `scrollend`. */
const SNAP_DURATION = 800

/**
 * The nearest element that a finger would swipe: a row that scrolls sideways, slides or a wheel. Pages scroll with the
 * mouse's own wheel.
 */
function findSwipeable(element: Element | null): Element | undefined {
  if (!element) return undefined
  const { overflowX, scrollSnapType } = getComputedStyle(element)
  const scrollsSideways = ['auto', 'scroll'].includes(overflowX) && element.scrollWidth > element.clientWidth
  return scrollsSideways || scrollSnapType !== 'none' ? element : findSwipeable(element.parentElement)
}

/** Moves slides to the place where the browser would snap them after a swipe in this direction. */
function snap(element: HTMLElement, direction: { left: number; top: number }) {
  const { scrollLeft, scrollTop, firstElementChild: slide, style } = element
  const finish = () => {
    style.scrollSnapType = ''
  }
  finish()
  if (getComputedStyle(element).scrollSnapType === 'none') return
  // The browser chooses the nearest slide. Nearly half a slide is added, so that a short drag leads to the next one.
  element.scrollTo({
    left: scrollLeft + Math.sign(direction.left) * slide!.clientWidth * 0.4,
    top: scrollTop + Math.sign(direction.top) * slide!.clientHeight * 0.4,
    behavior: 'instant',
  })
  const target = { left: element.scrollLeft, top: element.scrollTop }
  style.scrollSnapType = 'none' // until the slides are there: otherwise they would jump
  element.scrollTo({ left: scrollLeft, top: scrollTop, behavior: 'instant' })
  element.scrollTo(target)
  element.addEventListener('scrollend', finish, { once: true })
  setTimeout(finish, SNAP_DURATION)
}

/** Whether the mouse has moved since its button was pressed. The click that follows is then dropped. */
let hasDragged = false

/** Lets a mouse drag what a finger would swipe. A drag doesn't end as a click. */
export function dragWithMouse() {
  window.addEventListener('mousedown', startDrag, { capture: true })
  window.addEventListener('click', dropClickAfterDrag, { capture: true })
}

function startDrag(start: MouseEvent) {
  hasDragged = false
  if (start.button !== 0) return // not the main button
  const target = start.target as Element
  const isSelectableText = getComputedStyle(target).userSelect === 'text'
  const element = isSelectableText ? undefined : (findSwipeable(target) as HTMLElement | undefined)
  const { scrollLeft = 0, scrollTop = 0 } = element ?? {}
  const getOffset = ({ clientX, clientY }: MouseEvent) => ({
    left: start.clientX - clientX,
    top: start.clientY - clientY,
  })
  const drag = new AbortController()
  const { signal } = drag

  function move(event: MouseEvent) {
    if (!event.buttons) return drag.abort() // released where the app can't notice it
    const { left, top } = getOffset(event)
    hasDragged ||= Math.hypot(left, top) > CLICK_TOLERANCE
    if (!hasDragged || !element) return
    element.style.scrollSnapType = 'none'
    element.scrollTo({ left: scrollLeft + left, top: scrollTop + top, behavior: 'instant' })
  }

  function end(event: MouseEvent) {
    drag.abort()
    if (hasDragged && element) snap(element, getOffset(event))
  }

  window.addEventListener('mousemove', move, { signal })
  window.addEventListener('mouseup', end, { signal, capture: true })
  // Otherwise the browser would drag the link's address.
  if (element) window.addEventListener('dragstart', event => event.preventDefault(), { signal })
}

function dropClickAfterDrag(event: MouseEvent) {
  const isByKeyboard = !event.detail
  if (!hasDragged || isByKeyboard) return
  hasDragged = false
  event.stopPropagation()
  event.preventDefault()
}
