import { expect, test } from 'vitest'
import type { DocumentRecord } from '@/api/library'
import { getReadablePages } from './documentAccess'

const pagesOf = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ page: index + 1, src: `/${index + 1}.png` }))
const visitor = { isLogin: false, isVip: false }
const reader = { isLogin: true, isVip: false }
const member = { isLogin: true, isVip: true }

/** What the viewer sees of a document with 12 pages. */
type Access = [shownPageCount: number, canExpand: boolean, lockReason?: string]

// `cost_type` 1: free after signing in, 2: free for members, 3 and 4: has a price. Everybody may read the first two
// pages; with a price, the second one shows only after expanding.
test.each<
  [
    title: string,
    cost_type: DocumentRecord['cost_type'],
    is_buy: 0 | 1,
    viewer: typeof visitor,
    folded: Access,
    expanded: Access,
  ]
>([
  ['free, for a visitor', 1, 0, visitor, [2, false, 'login'], [2, false, 'login']],
  ['free, signed in', 1, 0, reader, [2, true], [12, false]],
  ['for members, signed in', 2, 0, reader, [2, false, 'membership'], [2, false, 'membership']],
  ['for members, as a member', 2, 0, member, [2, true], [12, false]],
  ['with a price, not bought', 3, 0, member, [1, true], [2, false, 'price']],
  ['with a price, bought', 4, 1, reader, [1, true], [12, false]],
])('%s: shows these pages, first folded, then expanded', (_, cost_type, is_buy, viewer, folded, expanded) => {
  const document = { cost_type, is_buy, pages_count: 12, prev_imgs: pagesOf(12) }
  const results = [false, true].map(isExpanded => {
    const { pages, canExpand, lockReason } = getReadablePages(document, { ...viewer, isExpanded })
    return lockReason ? [pages.length, canExpand, lockReason] : [pages.length, canExpand]
  })
  expect(results).toEqual([folded, expanded])
})

test('a document of two pages has nothing to unlock', () => {
  expect(
    getReadablePages(
      { cost_type: 1, is_buy: 0, pages_count: 2, prev_imgs: pagesOf(2) },
      { ...visitor, isExpanded: false },
    ),
  ).toEqual({ pages: pagesOf(2), canExpand: false })
  expect(
    getReadablePages(
      { cost_type: 3, is_buy: 0, pages_count: 2, prev_imgs: pagesOf(2) },
      { ...reader, isExpanded: true },
    ).lockReason,
  ).toBeUndefined()
})
