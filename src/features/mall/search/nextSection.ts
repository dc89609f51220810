/** Position of a section in the scrolling area, in px. */
interface Section {
  top: number
  bottom: number
}

const EDGE = 50

/** Index of the section after the last visible one; undefined at the end. */
export function nextSection(sections: readonly Section[], offset: number, height: number) {
  const inSight = (place: number) => place >= offset && place <= offset + height - EDGE
  const last = sections.findLastIndex(({ top, bottom }, place) => place < sections.length - 1 && (inSight(top) || inSight(bottom)))
  return last < 0 ? undefined : last + 1
}
