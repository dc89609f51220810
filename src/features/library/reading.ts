import type { DocumentRecord } from '@/api/library'

type Document = Pick<DocumentRecord, 'cost_type' | 'is_buy' | 'pages_count' | 'prev_imgs'>

/** The readable pages of a document, and the reason why others are missing. */
export interface Reading {
  pages: DocumentRecord['prev_imgs']
  /** More pages can be unfolded. */
  more: boolean
  /** What the user needs for the rest: a login, a membership or a purchase. */
  missing?: 'login' | 'membership' | 'price'
}

/** Number of pages that everybody may read. */
const TRIAL = 2

/** `isExpanded`: the user has unfolded the document. */
export function getReadablePages({ cost_type, is_buy, pages_count, prev_imgs }: Document, { isLogin, isVip, isExpanded }: { isLogin: boolean, isVip: boolean, isExpanded: boolean }): Reading {
  const isSold = cost_type > 2
  const first = prev_imgs.slice(0, isSold ? 1 : TRIAL)
  if (pages_count <= first.length) return { pages: first, more: false }
  const mayReadAll = { 1: isLogin, 2: isVip, 3: is_buy === 1, 4: is_buy === 1 }[cost_type]
  if (mayReadAll) return isExpanded ? { pages: prev_imgs, more: false } : { pages: first, more: true }
  if (!isSold) return { pages: first, more: false, missing: cost_type === 1 ? 'login' : 'membership' }
  return isExpanded ? { pages: prev_imgs.slice(0, TRIAL), more: false, missing: 'price' } : { pages: first, more: true }
}

/** Shown with every document. */
export const publisher = 'Orvane'

export const accessNames: Readonly<Record<number, string>> = { 1: '注册限免', 2: 'VIP免费', 3: '付费精选', 4: '付费精选' }
