/** Number of avatars in each row, from the top, for 0 to 9 avatars. */
export const avatarsPerRow = [[], [1], [2], [1, 2], [2, 2], [2, 3], [3, 3], [1, 3, 3], [2, 3, 3], [3, 3, 3]]

/** Space around all avatars, and between two of them. In the unit of the given width. */
const MARGIN = 5
const GAP = 1

/**
 * Arranges avatars in a square of this width. `avatarSize` is undefined for one or two avatars, which fill the square.
 */
export function arrangeAvatars(avatars: readonly string[], width: number) {
  const remaining = avatars.slice(0, 9).map(avatar => avatar.trim())
  const rowLengths = avatarsPerRow[remaining.length]!
  /** Number of avatars in the longest row or column, which has to fit into the square. */
  const maxLineLength = Math.max(rowLengths.length, ...rowLengths)
  return {
    rows: rowLengths.map(count => remaining.splice(0, count)),
    avatarSize:
      rowLengths.length > 1 ? Math.floor((width - 2 * MARGIN - (maxLineLength - 1) * GAP) / maxLineLength) : undefined,
  }
}
