import { onScopeDispose, watch } from 'vue'
import type { Ref } from 'vue'
import { onTouchEnd } from '@/ui/onTouchEnd'
import type { CandleChart } from './CandleChart'

/** Movement in px that counts as a drag. */
const DRAG_THRESHOLD = 6
/** Milliseconds until a resting finger moves the crosshair. */
const LONG_PRESS_DELAY = 350
/** Share of the speed that remains after each millisecond of gliding. */
const GLIDE_DECAY = 0.996
/** In px per millisecond. A slower glide stops. */
const MIN_GLIDE_SPEED = 0.04
/** A finger that rests for longer than this before it is lifted doesn't start a glide. In milliseconds. */
const MAX_REST = 50

/** Horizontal drags scroll the chart, vertical ones the page. */
export function useChartTouch(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
  getChart: () => CandleChart | undefined,
) {
  let start: { x: number; y: number } | undefined
  let lastMove = { x: 0, time: 0 }
  /** In px per millisecond. */
  let speed = 0
  let glideFrame = 0
  /** The touch stopped a gliding chart, so it isn't a tap. */
  let stoppedGlide = false
  let gesture: 'undecided' | 'panning' | 'crosshair' | 'page scroll' = 'undecided'
  let longPressTimer: ReturnType<typeof setTimeout>

  const toPoint = ({ clientX, clientY }: Touch) => {
    const { left, top } = canvas.value!.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  function glide(now: number) {
    const elapsed = Math.max(0, now - lastMove.time)
    lastMove.time = now
    speed *= GLIDE_DECAY ** elapsed
    const hasMoved = getChart()?.move(speed * elapsed)
    const isAtEnd = !hasMoved && elapsed > 0 // the first frame can have the time of the last touch
    glideFrame = !isAtEnd && Math.abs(speed) > MIN_GLIDE_SPEED ? requestAnimationFrame(glide) : 0
  }

  function onStart(event: TouchEvent) {
    clearTimeout(longPressTimer)
    cancelAnimationFrame(glideFrame)
    stoppedGlide = glideFrame > 0
    glideFrame = 0
    start = undefined
    if (event.touches.length > 1) return
    const point = (start = toPoint(event.touches[0]!))
    lastMove = { x: point.x, time: event.timeStamp }
    speed = 0
    gesture = 'undecided'
    longPressTimer = setTimeout(() => {
      gesture = 'crosshair'
      getChart()?.pin(point)
    }, LONG_PRESS_DELAY)
    onTouchEnd(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    const chart = getChart()
    if (!start || !chart) return
    const point = toPoint(event.touches[0]!)
    if (gesture === 'undecided') {
      const distanceX = Math.abs(point.x - start.x)
      const distanceY = Math.abs(point.y - start.y)
      if (Math.max(distanceX, distanceY) < DRAG_THRESHOLD) return
      clearTimeout(longPressTimer)
      gesture = distanceX > distanceY ? 'panning' : 'page scroll'
    }
    if (gesture === 'page scroll') return
    event.preventDefault()
    if (gesture === 'crosshair') chart.pin(point)
    else chart.move(point.x - lastMove.x)
    speed = (point.x - lastMove.x) / Math.max(1, event.timeStamp - lastMove.time)
    lastMove = { x: point.x, time: event.timeStamp }
  }

  function onEnd({ type, timeStamp }: Event) {
    clearTimeout(longPressTimer)
    const isTap = gesture === 'undecided' && !stoppedGlide && type === 'touchend' // not `touchcancel`
    if (start && isTap) getChart()?.tap(start)
    if (start && gesture === 'panning' && timeStamp - lastMove.time < MAX_REST)
      glideFrame = requestAnimationFrame(glide)
    start = undefined
  }

  watch(
    canvas,
    element => {
      element?.addEventListener('touchstart', onStart, { passive: true })
      element?.addEventListener('touchmove', onMove, { passive: false })
    },
    { flush: 'post', immediate: true },
  )
  onScopeDispose(() => {
    clearTimeout(longPressTimer)
    cancelAnimationFrame(glideFrame)
  })
}
