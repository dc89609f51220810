interface Span { top: number, bottom: number }

/** In px: between a toast and what it must not cover. */
const GAP = 12
/** In px: as much of what was tapped last. */
const TAPPED = 32

/** The nearest free place for something `height` high that stands at `top`. */
export function findFreeTop(top: number, height: number, taken: readonly Span[], room: Span) {
  const isFree = (at: number) => at >= room.top && at + height <= room.bottom && taken.every(one => at + height <= one.top || at >= one.bottom)
  const places = [top, ...taken.flatMap(one => [one.top - height, one.bottom])]
  return places.sort((one, other) => Math.abs(one - top) - Math.abs(other - top)).find(isFree) ?? top
}

/** Moves a toast from the middle of `place` when it would cover a marked field there, or what was tapped last. */
export function keepToastClear(place: HTMLElement, page: Element | undefined, tapped: number) {
  const note = place.firstElementChild as HTMLElement
  const { top: start } = place.getBoundingClientRect()
  const { top, height } = note.getBoundingClientRect()
  const end = 2 * top + height - start // above the keyboard

  const marks = [...page?.querySelectorAll('[aria-invalid=true], .ui-wrong, .wrong') ?? []]
    .filter(mark => mark.getClientRects().length && !mark.closest('[aria-hidden=true]'))
    .map((mark) => {
      const rect = mark.getBoundingClientRect()
      // A form scrolls to a mark that is out of sight, no further than needed.
      const at = Math.max(start, Math.min(rect.top, end - rect.height))
      return { top: at - GAP, bottom: at + rect.height + GAP }
    })
  const taken = [...marks, { top: tapped - TAPPED, bottom: tapped + TAPPED }]
  note.style.translate = `0 ${findFreeTop(top, height, taken, { top: start + (end - start) / 10, bottom: end }) - top}px`
}
