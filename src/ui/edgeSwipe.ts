import { onScopeDispose, ref, watch } from 'vue'
import { closeTopLayer, goBack, hasLayer, movement, pages } from '@/platform/pages'

const EDGE = 24
const SETTLE_MS = 260

/** The page follows the finger from the left edge, and goes when it is let go past a third, or flung. */
export function useEdgeSwipe(stack: () => HTMLElement | undefined) {
  const swiping = ref(false)
  let start: { x: number, y: number, at: number, width: number } | undefined
  let share = 0
  let settling: ReturnType<typeof setTimeout> | undefined

  const sheets = () => {
    const [top, below] = [...stack()!.querySelectorAll<HTMLElement>(':scope > .page:not(.asleep)')].reverse()
    return { top, below }
  }

  function place(to: number, glide: boolean) {
    const { top, below } = sheets()
    share = to
    for (const [sheet, x] of [[top, to * 100], [below, (to - 1) * 25]] as const) {
      if (!sheet) continue
      sheet.style.transition = glide ? `transform ${SETTLE_MS}ms var(--ease-out)` : 'none'
      sheet.style.transform = `translateX(${x}%)`
    }
  }

  function release() {
    clearTimeout(settling)
    for (const sheet of stack()?.querySelectorAll<HTMLElement>(':scope > .page') ?? []) {
      sheet.style.removeProperty('transition')
      sheet.style.removeProperty('transform')
    }
    swiping.value = false
  }

  function onStart(event: TouchEvent) {
    const touch = event.touches[0]!
    const frame = stack()!.getBoundingClientRect()
    if (event.touches.length > 1 || touch.clientX - frame.left > EDGE) return
    if (swiping.value) release() // it was still gliding back
    if (pages.value.length < 2 || pages.value.at(-1)!.route.noSwipeBack) return
    start = { x: touch.clientX, y: touch.clientY, at: event.timeStamp, width: frame.width }
  }

  function onMove(event: TouchEvent) {
    if (!start) return
    const { clientX, clientY } = event.touches[0]!
    const across = clientX - start.x
    if (!swiping.value) {
      if (Math.abs(clientY - start.y) > Math.max(10, across)) start = undefined
      if (!start || across < 10) return
      if (hasLayer()) {
        start = undefined
        closeTopLayer()
        return
      }
      swiping.value = true
    }
    event.preventDefault()
    place(Math.min(1, Math.max(0, across / start.width)), false)
  }

  function onEnd(event: TouchEvent) {
    if (!start || !swiping.value) {
      start = undefined
      return
    }
    const speed = share * start.width / (event.timeStamp - start.at)
    start = undefined
    const leave = event.type === 'touchend' && (share > 0.35 || speed > 0.5)
    place(leave ? 1 : 0, true)
    if (!leave) {
      settling = setTimeout(release, SETTLE_MS)
      return
    }
    const leaving = pages.value.at(-1)
    setTimeout(() => {
      if (pages.value.at(-1) === leaving) {
        goBack()
        movement.value = 'none' // it has slid away already
      }
      release()
    }, SETTLE_MS)
  }

  watch(stack, (element, _, stopWith) => {
    if (!element) return
    const listeners = { touchstart: onStart, touchmove: onMove, touchend: onEnd, touchcancel: onEnd } as Record<string, (event: TouchEvent) => void>
    for (const [name, listener] of Object.entries(listeners)) element.addEventListener(name, listener as EventListener, { passive: name !== 'touchmove' })
    stopWith(() => {
      for (const [name, listener] of Object.entries(listeners)) element.removeEventListener(name, listener as EventListener)
    })
  }, { flush: 'post', immediate: true })
  onScopeDispose(release)

  return { swiping }
}
