/**
 * Only a part of a long conversation is in the page. It moves in steps, and always keeps rows of before:
 * the list holds on to one of them while the others change.
 */
const FIRST = 24
const MOST = 40

interface Row { readonly key: string }

export const showEnd = <R extends Row>(rows: readonly R[]) => rows.slice(-FIRST)

/** After the list has changed: from the first to the last row that is still there, or on to the list's end. */
export function keepShown<R extends Row>(rows: readonly R[], shown: readonly R[], toEnd: boolean) {
  const keys = new Set(shown.map(({ key }) => key))
  const isKept = ({ key }: R) => keys.has(key)
  const from = rows.findIndex(isKept)
  if (from < 0) return showEnd(rows)
  return toEnd ? rows.slice(Math.max(from, rows.length - MOST)) : rows.slice(from, rows.findLastIndex(isKept) + 1)
}

/** `step` rows come above, and so many `leave` below. */
export function showOlder<R extends Row>(rows: readonly R[], shown: readonly R[], step: number, leave: number) {
  const from = Math.max(0, rows.indexOf(shown[0]!) - step)
  return rows.slice(from, rows.indexOf(shown.at(-1)!) + 1 - leave)
}

export function showNewer<R extends Row>(rows: readonly R[], shown: readonly R[], step: number, leave: number) {
  const to = Math.min(rows.length, rows.indexOf(shown.at(-1)!) + 1 + step)
  return rows.slice(rows.indexOf(shown[0]!) + leave, to)
}
