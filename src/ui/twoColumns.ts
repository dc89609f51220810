interface Placed {
  key: unknown
  height: number
}

/**
 * Puts each item into the column that is shorter so far, 0 or 1. One that has a place already keeps it,
 * so that nothing jumps when more arrives or something is taken away.
 */
export function placeInColumns(items: readonly Placed[], before: ReadonlyMap<unknown, number> = new Map()) {
  const heights = [0, 0]
  return new Map(items.map(({ key, height }) => {
    const column = before.get(key) ?? (heights[0]! <= heights[1]! ? 0 : 1)
    heights[column]! += height
    return [key, column]
  }))
}
