/** Position of a section in the scrolling area, in px. */
interface Section {
  top: number
  bottom: number
}

const EDGE = 50

/** Index of the section after the last visible one; undefined at the end. */
export function nextSection(sections: readonly Section[], offset: number, height: number) {
  const isVisible = (y: number) => y >= offset && y <= offset + height - EDGE
  const last = sections.findLastIndex(({ top, bottom }, index) => index < sections.length - 1 && (isVisible(top) || isVisible(bottom)))
  return last < 0 ? undefined : last + 1
}
