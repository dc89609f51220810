import type { Entry } from '@/domain/messages/message'
import { useRoomActions } from '@/domain/messages/roomActions'

/** In ms: then a finger that rests is no tap any more. */
const HOLD = 450
/** In px. */
const TREMBLE = 10

/**
 * Most phones tell of a finger that rests, with `contextmenu`; an iPhone leaves it to the page. There alone we follow the
 * finger: where touches are heard, the page has to answer for every step of somebody's scrolling.
 */
const tellsOfHolding = !globalThis.CSS?.supports('-webkit-touch-callout', 'none')
const [DOWN, MOVE, UP, AWAY] = tellsOfHolding
  ? ['mousedown', 'mousemove', 'mouseup', 'mouseleave'] as const
  : ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const

/** By keyboard one goes up and down from message to message, and sideways through the face beside it and all that can be pressed there. */
function findNext(list: Element, from: Element, key: string) {
  const bodies = [...list.querySelectorAll<HTMLElement>('.body, .review')]
  const row = from.closest('[data-key]')
  const place = row ? bodies.findIndex(body => row.contains(body)) : bodies.length
  const parts = [...row?.querySelectorAll<HTMLElement>('.body, button:not(:disabled), a[href]') ?? []]
  const beside = (step: number) => parts.at((parts.indexOf(from as HTMLElement) + step) % parts.length)
  return { ArrowUp: bodies[place - 1], ArrowDown: bodies[place + 1], ArrowLeft: beside(-1), ArrowRight: beside(1) }[key]
}

/**
 * Somebody rests their finger on a message or on its sender's face. One listener hears it for all rows: what shows the
 * message has the class `body`, and its row the message's key.
 */
export function useHolding(find: (key: string) => Entry | undefined) {
  const actions = useRoomActions()
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  /** The click that ends the touch isn't one. */
  let wasHeld = false

  function hold(target: Element) {
    const entry = find(target.closest<HTMLElement>('[data-key]')?.dataset.key ?? '')
    if (!entry) return
    const body = target.closest<HTMLElement>('.body')
    const run = body
      ? actions.openMenu && (() => actions.openMenu!(entry, body))
      : target.closest('.person') && actions.callPerson && (() => actions.callPerson!(entry.sender))
    if (!run) return
    wasHeld = true
    run()
  }

  const stop = () => clearTimeout(timer)

  return {
    [DOWN]({ target, clientX: x, clientY: y, button }: MouseEvent) {
      stop()
      wasHeld = false
      start = { x, y }
      if (button === 0) timer = setTimeout(hold, HOLD, target as Element)
    },
    [MOVE]({ clientX, clientY }: MouseEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > TREMBLE) stop()
    },
    [UP]: stop,
    [AWAY]: stop,
    contextmenu(event: MouseEvent) {
      event.preventDefault()
      stop()
      hold(event.target as Element)
    },
    keydown(event: KeyboardEvent) {
      const target = event.target as Element
      const opensMenu = event.key === 'Enter' && target.matches('.body:not(button)')
      const next = findNext(event.currentTarget as Element, target, event.key)
      if (!opensMenu && !next) return
      event.preventDefault()
      if (next) next.focus()
      else hold(target)
      wasHeld = false
    },
    clickCapture(event: MouseEvent) {
      if (!wasHeld) return
      wasHeld = false
      event.stopPropagation()
      event.preventDefault()
    },
  }
}
