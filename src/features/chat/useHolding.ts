import type { Entry } from '@/domain/messages/message'
import { useRoomActions } from '@/domain/messages/roomActions'

/** Milliseconds until a touch counts as a long press. */
const LONG_PRESS_DELAY = 450
/** Pixels that a finger may move during a long press. */
const MAX_MOVEMENT = 10

/**
 * Most browsers report a long press as `contextmenu`; iOS doesn't. Only there, touch events are used: listening to them
 * slows down scrolling.
 */
const firesContextMenu = !globalThis.CSS?.supports('-webkit-touch-callout', 'none')
const [DOWN, MOVE, UP, AWAY] = firesContextMenu
  ? ['mousedown', 'mousemove', 'mouseup', 'mouseleave'] as const
  : ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const

/** Up and down arrows move between messages; left and right move between the buttons of one message. */
function findNext(list: Element, from: Element, key: string) {
  const bodies = [...list.querySelectorAll<HTMLElement>('.body, .review')]
  const row = from.closest('[data-key]')
  const index = row ? bodies.findIndex(body => row.contains(body)) : bodies.length
  const parts = [...row?.querySelectorAll<HTMLElement>('.body, button:not(:disabled), a[href]') ?? []]
  const getSibling = (step: number) => parts.at((parts.indexOf(from as HTMLElement) + step) % parts.length)
  return { ArrowUp: bodies[index - 1], ArrowDown: bodies[index + 1], ArrowLeft: getSibling(-1), ArrowRight: getSibling(1) }[key]
}

/**
 * Handles long presses on messages and avatars, with one listener for all rows. Needs the class `body` on the message
 * and `data-key` on its row.
 */
export function useHolding(find: (key: string) => Entry | undefined) {
  const actions = useRoomActions()
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  /** Ignores the click that follows a long press. */
  let wasLongPress = false

  function handleLongPress(target: Element) {
    const entry = find(target.closest<HTMLElement>('[data-key]')?.dataset.key ?? '')
    if (!entry) return
    const body = target.closest<HTMLElement>('.body')
    const run = body
      ? actions.openMenu && (() => actions.openMenu!(entry, body))
      : target.closest('.person') && actions.callPerson && (() => actions.callPerson!(entry.sender))
    if (!run) return
    wasLongPress = true
    run()
  }

  const stop = () => clearTimeout(timer)

  return {
    [DOWN]({ target, clientX: x, clientY: y, button }: MouseEvent) {
      stop()
      wasLongPress = false
      start = { x, y }
      if (button === 0) timer = setTimeout(handleLongPress, LONG_PRESS_DELAY, target as Element)
    },
    [MOVE]({ clientX, clientY }: MouseEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > MAX_MOVEMENT) stop()
    },
    [UP]: stop,
    [AWAY]: stop,
    contextmenu(event: MouseEvent) {
      event.preventDefault()
      stop()
      handleLongPress(event.target as Element)
    },
    keydown(event: KeyboardEvent) {
      const target = event.target as Element
      const opensMenu = event.key === 'Enter' && target.matches('.body:not(button)')
      const next = findNext(event.currentTarget as Element, target, event.key)
      if (!opensMenu && !next) return
      event.preventDefault()
      if (next) next.focus()
      else handleLongPress(target)
      wasLongPress = false
    },
    clickCapture(event: MouseEvent) {
      if (!wasLongPress) return
      wasLongPress = false
      event.stopPropagation()
      event.preventDefault()
    },
  }
}
