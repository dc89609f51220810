import type { ChatSessionRow } from '@/domain/messages/conversationRow'

/**
 * Updates the known conversations and adds the new ones. Changes the existing objects, so that Vue renders only what
 * has changed.
 */
export function mergeRows(rows: ChatSessionRow[], newRows: readonly ChatSessionRow[]) {
  const rowsByKey = new Map(rows.map(row => [row.sessionKey, row]))
  for (const row of newRows) {
    const existingRow = rowsByKey.get(row.sessionKey)
    if (existingRow) Object.assign(existingRow, row)
    else rows.push({ ...row }) // copied, because this function changes the rows of the list
  }
}

/**
 * Replaces the first page after a reload. Rows of later pages stay, so that the list doesn't jump for a user who has
 * scrolled down. Rows that belong on the first page but are missing there are removed. `isAll`: the page replaces all
 * rows.
 */
export function mergeFirstPage(rows: ChatSessionRow[], page: readonly ChatSessionRow[], isAll: boolean) {
  const pageKeys = new Set(page.map(row => row.sessionKey))
  const oldestTime = isAll ? -Infinity : Math.min(...page.map(row => row.sortTime))
  const remainingRows = rows.filter(row => pageKeys.has(row.sessionKey) || row.sortTime <= oldestTime)
  rows.splice(0, rows.length, ...remainingRows)
  mergeRows(rows, page)
}
