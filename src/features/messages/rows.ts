import type { ChatSessionRow } from '@/domain/messages/conversationRow'

/**
 * Replaces known conversations with newer ones. Updates the existing objects, so that Vue renders only what has
 * changed.
 */
export function mergeRows(rows: ChatSessionRow[], fresh: readonly ChatSessionRow[]) {
  const known = new Map(rows.map(row => [row.sessionKey, row]))
  for (const row of fresh) {
    const older = known.get(row.sessionKey)
    if (older) Object.assign(older, row)
    else rows.push({ ...row }) // copied, because this list changes its rows
  }
}

/**
 * Replaces the first page after a reload. Rows of later pages stay, so that the list doesn't jump for a user who has
 * scrolled down. Rows that belong on the first page but are missing there are removed.
 */
export function mergeFirstPage(rows: ChatSessionRow[], page: readonly ChatSessionRow[], isAll: boolean) {
  const present = new Set(page.map(row => row.sessionKey))
  const oldest = isAll ? -Infinity : Math.min(...page.map(row => row.sortTime))
  const kept = rows.filter(row => present.has(row.sessionKey) || row.sortTime <= oldest)
  rows.splice(0, rows.length, ...kept)
  mergeRows(rows, page)
}
