/** Position of a section in the scrolling area, in px. */
interface Section {
  top: number
  bottom: number
}

/** Pixels of a section that must be visible at the bottom. */
const MIN_VISIBLE_HEIGHT = 50

/**
 * Index of the section after the last visible one. The last section is left out of the search, because none follows it.
 * Undefined if none of the others starts or ends in the visible area.
 */
export function findNextSection(sections: readonly Section[], scrollTop: number, clientHeight: number) {
  const isVisible = (y: number) => y >= scrollTop && y <= scrollTop + clientHeight - MIN_VISIBLE_HEIGHT
  const lastVisibleIndex = sections.findLastIndex(
    ({ top, bottom }, index) => index < sections.length - 1 && (isVisible(top) || isVisible(bottom)),
  )
  return lastVisibleIndex < 0 ? undefined : lastVisibleIndex + 1
}
