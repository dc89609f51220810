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

/** Moves a toast if it would cover an invalid field, the open question or the last tap. */
export function keepToastClear(
  container: HTMLElement,
  page: Element | undefined,
  question: Element | null | undefined,
  lastTapY: number,
) {
  const toast = container.firstElementChild as HTMLElement
  toast.style.translate = '' // it may have moved before
  const { top: areaTop } = container.getBoundingClientRect()
  const { top, height } = toast.getBoundingClientRect()
  const areaBottom = 2 * top + height - areaTop // the toast is in the middle of the area above the keyboard

  const errors = [...(page?.querySelectorAll('[aria-invalid=true], .ui-wrong, .wrong') ?? [])]
    .filter(error => error.getClientRects().length && !error.closest('[aria-hidden=true]'))
    .map(error => {
      const rect = error.getBoundingClientRect()
      // The form scrolls to a field out of view, no further than necessary.
      const errorTop = Math.max(areaTop, Math.min(rect.top, areaBottom - rect.height))
      return { top: errorTop - GAP, bottom: errorTop + rect.height + GAP }
    })
  const questionRect = question?.getBoundingClientRect()
  const questionSpan = questionRect ? [{ top: questionRect.top - GAP, bottom: questionRect.bottom + GAP }] : []
  const lastTap = { top: lastTapY - TAP_MARGIN, bottom: lastTapY + TAP_MARGIN }
  const allowedArea = { top: areaTop + (areaBottom - areaTop) / 10, bottom: areaBottom } // not at the very top
  const freeTop = findFreeTop(top, height, [...errors, ...questionSpan, lastTap], allowedArea)
  toast.style.translate = `0 ${freeTop - top}px`
}
