import type { TimelineEntry } from '@/domain/messages/message'
import { useRoomActions } from '@/domain/messages/roomActions'

/** Milliseconds until a touch counts as a long press. */
const LONG_PRESS_DELAY = 450
/** Pixels that a finger may move during a long press. */
const MAX_MOVEMENT = 10

/**
 * Most browsers report a long touch as `contextmenu`. Only iOS doesn't, and needs pointer events. Elsewhere only a
 * mouse needs the timer, so the list listens to mouse events: listening to touches slows down scrolling.
 */
const firesContextMenu = !globalThis.CSS?.supports('-webkit-touch-callout', 'none')
const [DOWN, MOVE, UP, CANCEL] = firesContextMenu
  ? (['mousedown', 'mousemove', 'mouseup', 'mouseleave'] as const)
  : (['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const)

/**
 * The element that an arrow key focuses: up and down move between messages, left and right between the parts of one.
 * System notices have no `body`. Some have a button, with the class `review`.
 */
function findNextElement(list: Element, current: Element, key: string) {
  const bodies = [...list.querySelectorAll<HTMLElement>('.body, .review')]
  const row = current.closest('[data-key]')
  // On the list itself, the up key leads to the last message.
  const index = row ? bodies.findIndex(body => row.contains(body)) : bodies.length
  const parts = [...(row?.querySelectorAll<HTMLElement>('.body, button:not(:disabled), a[href]') ?? [])]
  const partIndex = parts.indexOf(current as HTMLElement)
  return {
    ArrowUp: bodies[index - 1],
    ArrowDown: bodies[index + 1],
    ArrowLeft: parts.at(partIndex - 1), // from the first part to the last
    ArrowRight: parts[(partIndex + 1) % parts.length],
  }[key]
}

/**
 * Returns event handlers for the message list. A long press or Enter opens the menu of a message, and a long press on an
 * avatar mentions the user. Arrow keys move the focus. Rows need the attribute `data-key`, messages the class `body`,
 * avatars the class `sender`.
 */
export function useLongPress(findEntry: (key: string) => TimelineEntry | undefined) {
  const actions = useRoomActions()
  let timer: ReturnType<typeof setTimeout> | undefined
  let startPosition = { x: 0, y: 0 }
  /** The click that follows a long press is ignored. */
  let wasLongPress = false

  function handleLongPress(target: Element) {
    const entry = findEntry(target.closest<HTMLElement>('[data-key]')?.dataset.key ?? '')
    if (!entry) return
    const body = target.closest<HTMLElement>('.body')
    if (body && actions.openMenu) {
      wasLongPress = true
      actions.openMenu(entry, body)
    } else if (!body && target.closest('.sender') && actions.mentionUser) {
      wasLongPress = true
      actions.mentionUser(entry.sender)
    }
  }

  const cancelTimer = () => clearTimeout(timer)

  return {
    [DOWN]({ target, clientX: x, clientY: y, button }: MouseEvent) {
      cancelTimer()
      wasLongPress = false
      startPosition = { x, y }
      if (button === 0) timer = setTimeout(handleLongPress, LONG_PRESS_DELAY, target as Element)
    },
    [MOVE]({ clientX, clientY }: MouseEvent) {
      if (Math.hypot(clientX - startPosition.x, clientY - startPosition.y) > MAX_MOVEMENT) cancelTimer()
    },
    [UP]: cancelTimer,
    [CANCEL]: cancelTimer,
    contextmenu(event: MouseEvent) {
      event.preventDefault()
      cancelTimer()
      handleLongPress(event.target as Element)
    },
    keydown(event: KeyboardEvent) {
      const target = event.target as Element
      // A button reacts to Enter by itself.
      const opensMenu = event.key === 'Enter' && target.matches('.body:not(button)')
      const nextElement = findNextElement(event.currentTarget as Element, target, event.key)
      if (!opensMenu && !nextElement) return
      event.preventDefault()
      if (nextElement) nextElement.focus()
      else handleLongPress(target)
      wasLongPress = false // no click follows a key
    },
    clickCapture(event: MouseEvent) {
      if (!wasLongPress) return
      wasLongPress = false
      event.stopPropagation()
      event.preventDefault()
    },
  }
}
