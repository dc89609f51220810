import { expect, test } from 'vitest'
import type { DocumentRecord } from '@/api/library'
import { getReadablePages } from './documentAccess'

const pagesOf = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ page: index + 1, src: `/${index + 1}.png` }))
const visitor = { isLogin: false, isVip: false }
const reader = { isLogin: true, isVip: false }
const member = { isLogin: true, isVip: true }

// Everybody may read the first two pages. If the document has a price, the second one shows only after expanding.
test.each<{
  title: string
  document: Pick<DocumentRecord, 'cost_type' | 'is_buy'>
  viewer: typeof visitor
  folded: { pageCount: number; canExpand: boolean; lockReason?: string }
  expanded: { pageCount: number; canExpand: boolean; lockReason?: string }
}>([
  {
    title: 'free after signing in, for a visitor',
    document: { cost_type: 1, is_buy: 0 },
    viewer: visitor,
    folded: { pageCount: 2, canExpand: false, lockReason: 'login' },
    expanded: { pageCount: 2, canExpand: false, lockReason: 'login' },
  },
  {
    title: 'free after signing in, for a signed-in user',
    document: { cost_type: 1, is_buy: 0 },
    viewer: reader,
    folded: { pageCount: 2, canExpand: true },
    expanded: { pageCount: 12, canExpand: false },
  },
  {
    title: 'free for members, for another user',
    document: { cost_type: 2, is_buy: 0 },
    viewer: reader,
    folded: { pageCount: 2, canExpand: false, lockReason: 'membership' },
    expanded: { pageCount: 2, canExpand: false, lockReason: 'membership' },
  },
  {
    title: 'free for members, for a member',
    document: { cost_type: 2, is_buy: 0 },
    viewer: member,
    folded: { pageCount: 2, canExpand: true },
    expanded: { pageCount: 12, canExpand: false },
  },
  {
    title: 'with a price, not bought',
    document: { cost_type: 3, is_buy: 0 },
    viewer: member,
    folded: { pageCount: 1, canExpand: true },
    expanded: { pageCount: 2, canExpand: false, lockReason: 'price' },
  },
  {
    title: 'with a price, bought',
    document: { cost_type: 4, is_buy: 1 },
    viewer: reader,
    folded: { pageCount: 1, canExpand: true },
    expanded: { pageCount: 12, canExpand: false },
  },
])('shows the readable pages of a document: $title', ({ document, viewer, folded, expanded }) => {
  const getAccess = (isExpanded: boolean) => {
    const record = { ...document, pages_count: 12, prev_imgs: pagesOf(12) }
    const { pages, ...access } = getReadablePages(record, { ...viewer, isExpanded })
    return { pageCount: pages.length, ...access }
  }
  expect(getAccess(false)).toEqual(folded)
  expect(getAccess(true)).toEqual(expanded)
})

test('a document of two pages has nothing to unlock', () => {
  const shortDocument = { is_buy: 0, pages_count: 2, prev_imgs: pagesOf(2) } as const
  const free = getReadablePages({ ...shortDocument, cost_type: 1 }, { ...visitor, isExpanded: false })
  expect(free).toEqual({ pages: pagesOf(2), canExpand: false })
  const sold = getReadablePages({ ...shortDocument, cost_type: 3 }, { ...reader, isExpanded: true })
  expect(sold.lockReason).toBeUndefined()
})
