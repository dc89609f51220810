interface Span { top: number, bottom: number }

/** Pixels between a toast and the elements that it must not cover. */
const GAP = 12
/** Pixels around the last tap that stay free. */
const TAPPED = 32

/** The nearest free position for an element of this `height` at `top`. */
export function findFreeTop(top: number, height: number, taken: readonly Span[], room: Span) {
  const isFree = (at: number) => at >= room.top && at + height <= room.bottom && taken.every(one => at + height <= one.top || at >= one.bottom)
  const places = [top, ...taken.flatMap(one => [one.top - height, one.bottom])]
  return places.sort((one, other) => Math.abs(one - top) - Math.abs(other - top)).find(isFree) ?? top
}

/** Moves a toast if it would cover an invalid field or the last tap. */
export function keepToastClear(place: HTMLElement, page: Element | undefined, tapped: number) {
  const note = place.firstElementChild as HTMLElement
  const { top: start } = place.getBoundingClientRect()
  const { top, height } = note.getBoundingClientRect()
  const end = 2 * top + height - start // above the keyboard

  const marks = [...page?.querySelectorAll('[aria-invalid=true], .ui-wrong, .wrong') ?? []]
    .filter(mark => mark.getClientRects().length && !mark.closest('[aria-hidden=true]'))
    .map((mark) => {
      const rect = mark.getBoundingClientRect()
      // The form scrolls to a field out of view, no further than necessary.
      const at = Math.max(start, Math.min(rect.top, end - rect.height))
      return { top: at - GAP, bottom: at + rect.height + GAP }
    })
  const taken = [...marks, { top: tapped - TAPPED, bottom: tapped + TAPPED }]
  note.style.translate = `0 ${findFreeTop(top, height, taken, { top: start + (end - start) / 10, bottom: end }) - top}px`
}
