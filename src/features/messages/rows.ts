import type { ChatSessionRow } from '@/domain/messages/conversationRow'

/**
 * Newer rows take the place of older ones of the same conversation. They do so inside the older row,
 * so that only what differs is drawn again.
 */
export function takeIn(rows: ChatSessionRow[], fresh: readonly ChatSessionRow[]) {
  const known = new Map(rows.map(row => [row.sessionKey, row]))
  for (const row of fresh) {
    const older = known.get(row.sessionKey)
    if (older) Object.assign(older, row)
    else rows.push({ ...row }) // a row that changes belongs to this list alone
  }
}

/**
 * The first page, asked for anew, replaces what stood there. Rows of later pages stay, so that the list doesn't jump
 * for somebody who has scrolled down; but what should be on the page and isn't, is gone.
 */
export function takeFirstPage(rows: ChatSessionRow[], page: readonly ChatSessionRow[], isAll: boolean) {
  const present = new Set(page.map(row => row.sessionKey))
  const oldest = isAll ? -Infinity : Math.min(...page.map(row => row.sortTime))
  const kept = rows.filter(row => present.has(row.sessionKey) || row.sortTime <= oldest)
  rows.splice(0, rows.length, ...kept)
  takeIn(rows, page)
}
