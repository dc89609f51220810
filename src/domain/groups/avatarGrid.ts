/** How many pictures stand in each line, from the top. */
const lines: Record<number, number[]> = {
  3: [1, 2],
  4: [2, 2],
  5: [2, 3],
  6: [3, 3],
  7: [1, 3, 3],
  8: [2, 3, 3],
  9: [3, 3, 3],
}

const MARGIN = 5
const GAP = 1

/** The pictures in their lines, and how large each is in a square of this width. One or two share the square as halves. */
export function arrange(pictures: readonly string[], width: number) {
  const left = pictures.slice(0, 9).map(picture => picture.trim())
  const counts = lines[left.length]
  if (!counts) return { rows: left.length ? [left] : [], cell: undefined }
  const longest = Math.max(counts.length, ...counts)
  return {
    rows: counts.map(count => left.splice(0, count)),
    cell: Math.floor((width - 2 * MARGIN - (longest - 1) * GAP) / longest),
  }
}
