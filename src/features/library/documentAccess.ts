import type { DocumentRecord } from '@/api/library'

type Document = Pick<DocumentRecord, 'cost_type' | 'is_buy' | 'pages_count' | 'prev_imgs'>

/** The readable pages of a document, and the reason why others are missing. */
export interface DocumentAccess {
  pages: DocumentRecord['prev_imgs']
  /** The user can expand the document to see more pages. */
  canExpand: boolean
  /** What the user needs for the rest: a login, a membership or a purchase. */
  lockReason?: 'login' | 'membership' | 'price'
}

/**
 * The number of pages that everybody may read. Of a document with a price, only the first one shows until the user
 * expands it.
 */
const TRIAL_PAGE_COUNT = 2

/**
 * `cost_type` 1: free after signing in, 2: free for members, 3 and 4: has a price. `isExpanded`: the user has expanded
 * the document.
 */
export function getReadablePages(
  { cost_type, is_buy, pages_count, prev_imgs }: Document,
  { isLogin, isVip, isExpanded }: { isLogin: boolean; isVip: boolean; isExpanded: boolean },
): DocumentAccess {
  const hasPrice = cost_type > 2
  const firstPages = prev_imgs.slice(0, hasPrice ? 1 : TRIAL_PAGE_COUNT)
  if (pages_count <= firstPages.length) return { pages: firstPages, canExpand: false }
  const canReadAll = { 1: isLogin, 2: isVip, 3: is_buy === 1, 4: is_buy === 1 }[cost_type]
  if (canReadAll) return isExpanded ? { pages: prev_imgs, canExpand: false } : { pages: firstPages, canExpand: true }
  if (!hasPrice) return { pages: firstPages, canExpand: false, lockReason: cost_type === 1 ? 'login' : 'membership' }
  if (!isExpanded) return { pages: firstPages, canExpand: true }
  return {
    pages: prev_imgs.slice(0, TRIAL_PAGE_COUNT),
    canExpand: false,
    lockReason: pages_count > TRIAL_PAGE_COUNT ? 'price' : undefined,
  }
}

/** Shown with every document. */
export const PUBLISHER = 'Orvane'

/** By `cost_type`. */
export const accessNames: Readonly<Record<number, string>> = {
  1: '注册限免',
  2: 'VIP免费',
  3: '付费精选',
  4: '付费精选',
}
