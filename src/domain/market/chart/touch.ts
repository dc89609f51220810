/*
 * Turns touches on a canvas into `move`, `pin` and `tap` calls on the chart. `onStart` resets the
 * shared state and starts a timer; 6 px of movement or 350 ms of rest, whichever comes first,
 * settles what the touch does. `onEnd` may then tap or start `glide`, which continues frame by
 * frame from the last speed `onMove` measured.
 */
import { onScopeDispose, watch } from 'vue'
import type { Ref } from 'vue'
import { whenLifted } from '@/ui/whenLifted'
import type { CandleChart } from './CandleChart'

/** Movement in px that counts as a drag. */
const TREMBLE = 6
/** Milliseconds until a resting finger moves the crosshair. */
const REST = 350
/** Share of the speed that remains after each millisecond of gliding. */
const GLIDE = 0.996

/** Horizontal drags scroll the chart, vertical ones the page. */
export function useChartTouch(canvas: Readonly<Ref<HTMLCanvasElement | null>>, chartOf: () => CandleChart | undefined) {
  let start: { x: number, y: number } | undefined
  let last = { x: 0, at: 0 }
  /** In px per millisecond. */
  let speed = 0
  let gliding = 0
  /** The touch stopped a gliding chart, so it isn't a tap. */
  let held = false
  let doing: 'nothing yet' | 'drawing' | 'pointing' | 'scrolling' = 'nothing yet'
  let rest: ReturnType<typeof setTimeout>

  const pointOf = ({ clientX, clientY }: Touch) => {
    const { left, top } = canvas.value!.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  function glide(now: number) {
    const passed = Math.max(0, now - last.at)
    last.at = now
    // Decay follows elapsed time, not the number of frames: 16 ms leaves about 94% of the speed.
    speed *= GLIDE ** passed
    const moved = chartOf()?.move(speed * passed)
    // `move` returns false at either end, which stops the glide. A frame with no time passed also
    // moves nothing, but must not stop it.
    gliding = (moved || !passed) && Math.abs(speed) > 0.04 ? requestAnimationFrame(glide) : 0
  }

  function onStart(event: TouchEvent) {
    clearTimeout(rest)
    cancelAnimationFrame(gliding)
    // Must be read before the reset below.
    held = gliding > 0
    gliding = 0
    start = undefined
    // With `start` undefined, a second finger ends the gesture without a tap or glide.
    if (event.touches.length > 1) return
    const point = start = pointOf(event.touches[0]!)
    last = { x: point.x, at: event.timeStamp }
    speed = 0
    doing = 'nothing yet'
    rest = setTimeout(() => {
      doing = 'pointing'
      chartOf()?.pin(point)
    }, REST)
    whenLifted(event, onEnd)
  }

  function onMove(event: TouchEvent) {
    const chart = chartOf()
    if (!start || !chart) return
    const point = pointOf(event.touches[0]!)
    if (doing === 'nothing yet') {
      const across = Math.abs(point.x - start.x)
      const down = Math.abs(point.y - start.y)
      if (Math.max(across, down) < TREMBLE) return
      clearTimeout(rest)
      // A tie goes to the page.
      doing = across > down ? 'drawing' : 'scrolling'
    }
    if (doing === 'scrolling') return
    event.preventDefault()
    if (doing === 'pointing') chart.pin(point)
    else chart.move(point.x - last.x)
    // At least 1 ms, as two events can share a timestamp.
    speed = (point.x - last.x) / Math.max(1, event.timeStamp - last.at)
    last = { x: point.x, at: event.timeStamp }
  }

  function onEnd({ type, timeStamp }: Event) {
    clearTimeout(rest)
    if (start && doing === 'nothing yet' && !held && type === 'touchend') chartOf()?.tap(start)
    if (start && doing === 'drawing' && timeStamp - last.at < 50) gliding = requestAnimationFrame(glide)
    start = undefined
  }

  watch(canvas, (now) => {
    now?.addEventListener('touchstart', onStart, { passive: true })
    // Not passive, because `onMove` calls `preventDefault` to hold the page still.
    now?.addEventListener('touchmove', onMove, { passive: false })
  }, { flush: 'post', immediate: true })
  onScopeDispose(() => {
    clearTimeout(rest)
    cancelAnimationFrame(gliding)
  })
}
