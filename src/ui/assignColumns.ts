interface Item {
  key: unknown
  height: number
}

/**
 * Puts each item into the shorter column, 0 or 1. Items that already have a column keep it, so that nothing jumps when
 * others are added or removed.
 */
export function assignColumns(items: readonly Item[], previousColumns: ReadonlyMap<unknown, number> = new Map()) {
  const heights = [0, 0]
  return new Map(
    items.map(({ key, height }) => {
      const column = previousColumns.get(key) ?? (heights[0]! <= heights[1]! ? 0 : 1)
      heights[column]! += height
      return [key, column]
    }),
  )
}
