import { expect, test } from 'vitest'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { mergeFirstPage, mergeRows } from './mergeRows'

const row = (sessionKey: string, sortTime: number, fields = {}) =>
  ({ sessionKey, sortTime, ...fields }) as ChatSessionRow
const keys = (rows: ChatSessionRow[]) => rows.map(({ sessionKey }) => sessionKey).join(' ')

test('updates an existing row in place, keeps the fields that the new one lacks, and adds new rows', () => {
  const existingRow = row('a', 1, { unreadCount: 0, contactTags: [{ tag_name: '内存' }] })
  const rows = [existingRow]
  mergeRows(rows, [row('a', 5, { unreadCount: 2 }), row('b', 4)])
  expect(rows[0]).toBe(existingRow)
  expect(existingRow).toMatchObject({ sortTime: 5, unreadCount: 2, contactTags: [{ tag_name: '内存' }] })
  expect(keys(rows)).toBe('a b')
})

// Row a is newer than the first page's last row, so it would be on that page if it still existed. New rows are added at
// the end, because the message tab sorts all rows.
test.each([
  ['keeps the rows of later pages', false, 'b d e c'],
  ['removes all other rows when there are no later pages', true, 'b c'],
])('a new first page %s', (_, isAll, remainingKeys) => {
  const rows = [row('a', 9), row('b', 8), row('d', 3), row('e', 2)]
  mergeFirstPage(rows, [row('c', 10), row('b', 8)], isAll)
  expect(keys(rows)).toBe(remainingKeys)
})
