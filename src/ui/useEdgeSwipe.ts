import { onScopeDispose, ref, watch } from 'vue'
import { closeTopLayer, goBack, pages, skipAnimation, topLayer } from '@/platform/pages'
import { onTouchEnd } from './onTouchEnd'

/** Pixels from the left edge in which a swipe has to begin. */
const EDGE_WIDTH = 24
/** Pixels that a finger may move before its direction is clear. */
const DIRECTION_TOLERANCE = 10
/** Milliseconds, slightly longer than `--t-base`. */
const ANIMATION_TIME = 240

/**
 * Closes a page by a swipe from the left edge. The page follows the finger, and closes after a third of the way or a
 * fast swipe.
 */
export function useEdgeSwipe(getPageContainer: () => HTMLElement | null | undefined) {
  const swiping = ref(false)
  let start: { x: number; y: number; time: number; width: number } | undefined
  /** 0: the page is in place, 1: it has left the screen. */
  let progress = 0
  /** The swiped page, and the one below it. */
  let pageElements: (HTMLElement | undefined)[] = []
  /** Ends the swipe after the animation, or at once when the next touch begins. */
  let finishSwipe: (() => void) | undefined
  let finishTimer: ReturnType<typeof setTimeout>

  function moveTo(newProgress: number, transition = 'none') {
    progress = newProgress
    const [top, below] = pageElements
    Object.assign(top!.style, { transition, transform: `translateX(${progress * 100}%)` })
    // A covered page is 25% further left.
    if (below) Object.assign(below.style, { transition, transform: `translateX(${(progress - 1) * 25}%)` })
  }

  function reset() {
    clearTimeout(finishTimer)
    for (const element of pageElements) if (element) Object.assign(element.style, { transition: '', transform: '' })
    pageElements = []
    start = finishSwipe = undefined
    swiping.value = false
  }

  function onStart(event: TouchEvent) {
    const { clientX: x, clientY: y } = event.touches[0]!
    const { left, width } = getPageContainer()!.getBoundingClientRect()
    if (event.touches.length > 1 || x - left > EDGE_WIDTH) return
    finishSwipe?.()
    start = { x, y, time: event.timeStamp, width }
    onTouchEnd(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    if (!start) return
    const { clientX, clientY } = event.touches[0]!
    const distance = clientX - start.x
    if (!swiping.value) {
      if (Math.abs(clientY - start.y) > Math.max(DIRECTION_TOLERANCE, distance)) start = undefined
      if (!start || distance < DIRECTION_TOLERANCE) return
      // An open dialog, sheet or menu closes instead of the page.
      if (closeTopLayer() || pages.value.length < 2 || pages.value.at(-1)!.route.noSwipeBack) {
        start = undefined
        return
      }
      pageElements = pages.value
        .slice(-2)
        .reverse()
        .map(page => page.element.value)
      swiping.value = true
    }
    event.preventDefault() // the content under the finger doesn't scroll
    event.stopPropagation() // no pull to refresh or drag begins there, either
    moveTo(Math.min(1, Math.max(0, distance / start.width)))
  }

  function onEnd({ type, timeStamp }: Event) {
    if (!start || !swiping.value) {
      start = undefined
      return
    }
    const speed = (progress * start.width) / (timeStamp - start.time) // pixels per millisecond
    const closesPage = type === 'touchend' && (progress > 0.35 || speed > 0.5)
    start = undefined
    moveTo(closesPage ? 1 : 0, 'transform var(--t-base) var(--ease-out)')
    finishSwipe = () => {
      if (closesPage) {
        goBack()
        skipAnimation()
      }
      reset()
    }
    finishTimer = setTimeout(finishSwipe, ANIMATION_TIME)
  }

  // Only if there is something to close: touch listeners slow down scrolling.
  watch(
    () => (pages.value.length > 1 || topLayer()) && getPageContainer(),
    (element, _, onCleanup) => {
      if (!element) return
      element.addEventListener('touchstart', onStart, { capture: true, passive: true })
      element.addEventListener('touchmove', onMove, { capture: true, passive: false })
      onCleanup(() => {
        element.removeEventListener('touchstart', onStart, { capture: true })
        element.removeEventListener('touchmove', onMove, { capture: true })
      })
    },
    { flush: 'post', immediate: true },
  )
  watch(pages, reset, { flush: 'sync' }) // another page has opened, or the swiped one has closed
  onScopeDispose(reset)

  return { swiping }
}
