/**
 * Virtual scrolling: only a part of a long conversation is in the DOM. It moves in steps and always keeps some rows,
 * which anchor the scroll position.
 */
const FIRST = 24
const MAX_ROWS = 40

interface Row { readonly key: string }

export const showEnd = <R extends Row>(rows: readonly R[]) => rows.slice(-FIRST)

/** After a change of the list: from the first to the last row that still exists, or to the end of the list. */
export function keepShown<R extends Row>(rows: readonly R[], shown: readonly R[], toEnd: boolean) {
  const keys = new Set(shown.map(({ key }) => key))
  const isKept = ({ key }: R) => keys.has(key)
  const from = rows.findIndex(isKept)
  if (from < 0) return showEnd(rows)
  return toEnd ? rows.slice(Math.max(from, rows.length - MAX_ROWS)) : rows.slice(from, rows.findLastIndex(isKept) + 1)
}

/** Adds `step` rows above, and removes `leave` rows below. */
export function showOlder<R extends Row>(rows: readonly R[], shown: readonly R[], step: number, leave: number) {
  const from = Math.max(0, rows.indexOf(shown[0]!) - step)
  return rows.slice(from, rows.indexOf(shown.at(-1)!) + 1 - leave)
}

export function showNewer<R extends Row>(rows: readonly R[], shown: readonly R[], step: number, leave: number) {
  const to = Math.min(rows.length, rows.indexOf(shown.at(-1)!) + 1 + step)
  return rows.slice(rows.indexOf(shown[0]!) + leave, to)
}
