/** Where a section lies in what scrolls, in px. */
interface Section {
  top: number
  bottom: number
}

const EDGE = 50

/** The section after the last one that begins or ends in sight; nothing when there is none. */
export function nextSection(sections: readonly Section[], offset: number, height: number) {
  const inSight = (place: number) => place >= offset && place <= offset + height - EDGE
  const last = sections.findLastIndex(({ top, bottom }, place) => place < sections.length - 1 && (inSight(top) || inSight(bottom)))
  return last < 0 ? undefined : last + 1
}
