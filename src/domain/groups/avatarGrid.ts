/** Number of avatars in each row, from the top, for 0 to 9 avatars. */
export const avatarsPerRow = [[], [1], [2], [1, 2], [2, 2], [2, 3], [3, 3], [1, 3, 3], [2, 3, 3], [3, 3, 3]]

const MARGIN = 5
const GAP = 1

/**
 * Arranges avatars in a square of this width. `avatarSize` is undefined for one or two avatars, which fill the square.
 */
export function arrangeAvatars(pictures: readonly string[], width: number) {
  const remaining = pictures.slice(0, 9).map(picture => picture.trim())
  const rowLengths = avatarsPerRow[remaining.length]!
  /** As many avatars must fit into the width and the height. */
  const longestLine = Math.max(rowLengths.length, ...rowLengths)
  return {
    rows: rowLengths.map(count => remaining.splice(0, count)),
    avatarSize: rowLengths.length > 1 ? Math.floor((width - 2 * MARGIN - (longestLine - 1) * GAP) / longestLine) : undefined,
  }
}
