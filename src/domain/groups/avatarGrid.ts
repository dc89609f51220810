/** Number of avatars in each row, from the top, for 0 to 9 avatars. */
export const avatarsPerRow = [[], [1], [2], [1, 2], [2, 2], [2, 3], [3, 3], [1, 3, 3], [2, 3, 3], [3, 3, 3]]

const MARGIN = 5
const GAP = 1

/**
 * Arranges avatars in a square of this width. `cell` is the size of an avatar; undefined for one or two, which fill the
 * square.
 */
export function arrangeAvatars(pictures: readonly string[], width: number) {
  const remaining = pictures.slice(0, 9).map(picture => picture.trim())
  const counts = avatarsPerRow[remaining.length]!
  const longest = Math.max(counts.length, ...counts)
  return {
    rows: counts.map(count => remaining.splice(0, count)),
    cell: counts.length > 1 ? Math.floor((width - 2 * MARGIN - (longest - 1) * GAP) / longest) : undefined,
  }
}
