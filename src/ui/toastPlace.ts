interface Span { top: number, bottom: number }

/** Pixels between a toast and the elements that it must not cover. */
const GAP = 12
/** Pixels around the last tap that stay free. */
const TAP_MARGIN = 32

/** The nearest free position for an element of this `height` at `top`. */
export function findFreeTop(top: number, height: number, occupied: readonly Span[], area: Span) {
  const isFree = (at: number) => at >= area.top && at + height <= area.bottom && occupied.every(one => at + height <= one.top || at >= one.bottom)
  const candidates = [top, ...occupied.flatMap(one => [one.top - height, one.bottom])]
  return candidates.sort((one, other) => Math.abs(one - top) - Math.abs(other - top)).find(isFree) ?? top
}

/** Moves a toast if it would cover an invalid field or the last tap. */
export function keepToastClear(container: HTMLElement, page: Element | undefined, tapTop: number) {
  const toast = container.firstElementChild as HTMLElement
  const { top: start } = container.getBoundingClientRect()
  const { top, height } = toast.getBoundingClientRect()
  const end = 2 * top + height - start // above the keyboard

  const errors = [...page?.querySelectorAll('[aria-invalid=true], .ui-wrong, .wrong') ?? []]
    .filter(error => error.getClientRects().length && !error.closest('[aria-hidden=true]'))
    .map((error) => {
      const rect = error.getBoundingClientRect()
      // The form scrolls to a field out of view, no further than necessary.
      const at = Math.max(start, Math.min(rect.top, end - rect.height))
      return { top: at - GAP, bottom: at + rect.height + GAP }
    })
  const occupied = [...errors, { top: tapTop - TAP_MARGIN, bottom: tapTop + TAP_MARGIN }]
  toast.style.translate = `0 ${findFreeTop(top, height, occupied, { top: start + (end - start) / 10, bottom: end }) - top}px`
}
