interface Span {
  top: number
  bottom: number
}

/** Pixels between a toast and the elements that it must not cover. */
const GAP = 12
/** Pixels around the last tap that stay free. */
const TAP_MARGIN = 32

/**
 * Returns the free position in the allowed area that is nearest to `top`, for an element of this height, or `top` if
 * there is none.
 */
export function findFreeTop(top: number, height: number, occupied: readonly Span[], allowedArea: Span) {
  const isFree = (candidate: number) =>
    candidate >= allowedArea.top &&
    candidate + height <= allowedArea.bottom &&
    occupied.every(span => candidate + height <= span.top || candidate >= span.bottom)
  const candidates = [top, ...occupied.flatMap(span => [span.top - height, span.bottom])]
  return candidates.sort((a, b) => Math.abs(a - top) - Math.abs(b - top)).find(isFree) ?? top
}

/** The visible fields of a page that are marked as invalid. */
export const findInvalidFields = (page?: Element) =>
  [...(page?.querySelectorAll('[aria-invalid=true], .ui-wrong, .wrong') ?? [])].filter(
    field => field.getClientRects().length && !field.closest('[aria-hidden=true]'),
  )

/** Moves the toast in `toastArea` if it would cover one of the elements or the last tap. */
export function keepToastClear(toastArea: HTMLElement, elements: readonly Element[], lastTapY: number) {
  const toast = toastArea.firstElementChild as HTMLElement
  toast.style.translate = '' // it may have moved before
  const { top: areaTop } = toastArea.getBoundingClientRect()
  const { top, height } = toast.getBoundingClientRect()
  const areaBottom = 2 * top + height - areaTop // the toast is in the middle of the area above the keyboard

  const elementSpans = elements.map(element => {
    const rect = element.getBoundingClientRect()
    // The form scrolls to an invalid field out of view, no further than necessary.
    const elementTop = Math.max(areaTop, Math.min(rect.top, areaBottom - rect.height))
    return { top: elementTop - GAP, bottom: elementTop + rect.height + GAP }
  })
  const lastTap = { top: lastTapY - TAP_MARGIN, bottom: lastTapY + TAP_MARGIN }
  const allowedArea = { top: areaTop + (areaBottom - areaTop) / 10, bottom: areaBottom } // not at the very top
  const freeTop = findFreeTop(top, height, [...elementSpans, lastTap], allowedArea)
  toast.style.translate = `0 ${freeTop - top}px`
}
