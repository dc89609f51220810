/**
 * For virtual scrolling: only a part of a long conversation is rendered. Each function returns the rows to render next.
 * `getLastRows` starts anew. The others keep some of the rendered rows, which anchor the scroll position, unless none
 * of them exists any more.
 */

const INITIAL_ROWS = 24
/** Applies only while the list is at its end. Elsewhere `useVirtualScroll` removes rows by their distance. */
const MAX_ROWS_AT_END = 40

interface Row {
  readonly key: string
}

export const getLastRows = <R extends Row>(rows: readonly R[]) => rows.slice(-INITIAL_ROWS)

/**
 * After rows have been added to the list or removed: the rendered rows that still exist, with `reachesEnd` also all
 * later ones.
 */
export function getRemainingRows<R extends Row>(rows: readonly R[], rendered: readonly R[], reachesEnd: boolean) {
  const keys = new Set(rendered.map(({ key }) => key))
  const isRendered = ({ key }: R) => keys.has(key)
  const from = rows.findIndex(isRendered)
  if (from < 0) return getLastRows(rows)
  return reachesEnd
    ? rows.slice(Math.max(from, rows.length - MAX_ROWS_AT_END))
    : rows.slice(from, rows.findLastIndex(isRendered) + 1)
}

/** Adds `addedCount` rows above, and removes `removedCount` rows below. */
export function addOlderRows<R extends Row>(
  rows: readonly R[],
  rendered: readonly R[],
  addedCount: number,
  removedCount: number,
) {
  const from = Math.max(0, rows.indexOf(rendered[0]!) - addedCount)
  return rows.slice(from, rows.indexOf(rendered.at(-1)!) + 1 - removedCount)
}

/** Adds `addedCount` rows below, and removes `removedCount` rows above. */
export function addNewerRows<R extends Row>(
  rows: readonly R[],
  rendered: readonly R[],
  addedCount: number,
  removedCount: number,
) {
  const to = Math.min(rows.length, rows.indexOf(rendered.at(-1)!) + 1 + addedCount)
  return rows.slice(rows.indexOf(rendered[0]!) + removedCount, to)
}
