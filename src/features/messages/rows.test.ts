import { expect, test } from 'vitest'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { mergeFirstPage, mergeRows } from './rows'

const row = (sessionKey: string, sortTime: number, more = {}) => ({ sessionKey, sortTime, ...more }) as ChatSessionRow
const keys = (rows: ChatSessionRow[]) => rows.map(one => one.sessionKey).join(' ')

test('a newer row changes the older one in place', () => {
  const held = row('a', 1, { unreadCount: 0, contactTags: [{ tag_name: '内存' }] })
  const rows = [held]
  mergeRows(rows, [row('a', 5, { unreadCount: 2 }), row('b', 4)])
  expect(rows[0]).toBe(held)
  expect(held).toMatchObject({ sortTime: 5, unreadCount: 2, contactTags: [{ tag_name: '内存' }] })
  expect(keys(rows)).toBe('a b')
})

test.each([
  ['keeps what lies further down', false, 'b d e c'],
  ['drops everything else when there is no more', true, 'b c'],
])('the first page %s', (_what, isAll, left) => {
  const rows = [row('a', 9), row('b', 8), row('d', 3), row('e', 2)]
  mergeFirstPage(rows, [row('c', 10), row('b', 8)], isAll)
  expect(keys(rows)).toBe(left)
})
