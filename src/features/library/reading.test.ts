import { expect, test } from 'vitest'
import type { DocumentRecord } from '@/api/library'
import { getReadablePages } from './reading'

const pagesOf = (count: number) => Array.from({ length: count }, (_, place) => ({ page: place + 1, src: `/${place + 1}.png` }))
const visitor = { isLogin: false, isVip: false }
const reader = { isLogin: true, isVip: false }
const member = { isLogin: true, isVip: true }

test.each<[string, DocumentRecord['cost_type'], 0 | 1, typeof visitor, [number, boolean, string?], [number, boolean, string?]]>([
  ['free, for a visitor', 1, 0, visitor, [2, false, 'login'], [2, false, 'login']],
  ['free, signed in', 1, 0, reader, [2, true], [12, false]],
  ['for members, signed in', 2, 0, reader, [2, false, 'membership'], [2, false, 'membership']],
  ['for members, for one', 2, 0, member, [2, true], [12, false]],
  ['sold, and not bought', 3, 0, member, [1, true], [2, false, 'price']],
  ['sold, and bought', 4, 1, reader, [1, true], [12, false]],
])('%s: what is there first, and after going on', (_, cost_type, is_buy, who, first, then) => {
  const document = { cost_type, is_buy, pages_count: 12, prev_imgs: pagesOf(12) }
  const seen = [false, true].map((isExpanded) => {
    const { pages, more, missing } = getReadablePages(document, { ...who, isExpanded })
    return missing ? [pages.length, more, missing] : [pages.length, more]
  })
  expect(seen).toEqual([first, then])
})

test('of a short document nothing is held back', () => {
  expect(getReadablePages({ cost_type: 1, is_buy: 0, pages_count: 2, prev_imgs: pagesOf(2) }, { ...visitor, isExpanded: false })).toEqual({ pages: pagesOf(2), more: false })
})
