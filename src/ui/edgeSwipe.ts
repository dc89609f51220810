import { onScopeDispose, ref, watch } from 'vue'
import { closeTopLayer, goBack, hasSlidAway, pages, topLayer } from '@/platform/pages'
import { whenLifted } from './whenLifted'

const EDGE = 24
/** Milliseconds, slightly longer than `--t-base`. */
const SETTLE_MS = 240

/** Back by a swipe from the left edge. The page follows the finger, and closes after a third of the way or a fast swipe. */
export function useEdgeSwipe(phone: () => HTMLElement | null | undefined) {
  const swiping = ref(false)
  let start: { x: number, y: number, at: number, width: number } | undefined
  let share = 0
  /** The swiped page, and the one below it. */
  let sheets: (HTMLElement | undefined)[] = []
  /** Ends the swipe after the animation, or at once when the next touch begins. */
  let arrive: (() => void) | undefined
  let gliding: ReturnType<typeof setTimeout>

  function place(to: number, transition = 'none') {
    share = to
    const [top, below] = sheets
    Object.assign(top!.style, { transition, transform: `translateX(${to * 100}%)` })
    if (below) Object.assign(below.style, { transition, transform: `translateX(${(to - 1) * 25}%)` })
  }

  function release() {
    clearTimeout(gliding)
    for (const sheet of sheets) if (sheet) Object.assign(sheet.style, { transition: '', transform: '' })
    sheets = []
    start = arrive = undefined
    swiping.value = false
  }

  function onStart(event: TouchEvent) {
    const { clientX: x, clientY: y } = event.touches[0]!
    const { left, width } = phone()!.getBoundingClientRect()
    if (event.touches.length > 1 || x - left > EDGE) return
    arrive?.()
    start = { x, y, at: event.timeStamp, width }
    whenLifted(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    if (!start) return
    const { clientX, clientY } = event.touches[0]!
    const across = clientX - start.x
    if (!swiping.value) {
      if (Math.abs(clientY - start.y) > Math.max(10, across)) start = undefined
      if (!start || across < 10) return
      if (closeTopLayer() || pages.value.length < 2 || pages.value.at(-1)!.route.noSwipeBack) {
        start = undefined
        return
      }
      sheets = pages.value.slice(-2).reverse().map(page => page.frame.value)
      swiping.value = true
    }
    event.preventDefault()
    event.stopPropagation() // the content under the finger doesn't scroll
    place(Math.min(1, Math.max(0, across / start.width)))
  }

  function onEnd({ type, timeStamp }: Event) {
    if (!start || !swiping.value) {
      start = undefined
      return
    }
    const speed = share * start.width / (timeStamp - start.at)
    const leaves = type === 'touchend' && (share > 0.35 || speed > 0.5)
    start = undefined
    place(leaves ? 1 : 0, 'transform var(--t-base) var(--ease-out)')
    arrive = () => {
      if (leaves) {
        goBack()
        hasSlidAway()
      }
      release()
    }
    gliding = setTimeout(arrive, SETTLE_MS)
  }

  // Only if there is something to close: touch listeners slow down scrolling.
  watch(() => (pages.value.length > 1 || topLayer()) && phone(), (element, _, stopWith) => {
    if (!element) return
    element.addEventListener('touchstart', onStart, { capture: true, passive: true })
    element.addEventListener('touchmove', onMove, { capture: true, passive: false })
    stopWith(() => {
      element.removeEventListener('touchstart', onStart, { capture: true })
      element.removeEventListener('touchmove', onMove, { capture: true })
    })
  }, { flush: 'post', immediate: true })
  watch(pages, release, { flush: 'sync' }) // another page has opened, or the swiped one has closed
  onScopeDispose(release)

  return { swiping }
}
