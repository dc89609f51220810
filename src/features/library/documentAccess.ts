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

/** The number of pages that everybody may read. */
const TRIAL_PAGE_COUNT = 2

type AccessRule = Pick<DocumentRecord, 'cost_type'>

export const hasPrice = ({ cost_type }: AccessRule) => cost_type > 2
export const hasMemberDiscount = ({ cost_type }: AccessRule) => cost_type === 3

interface Viewer {
  isLogin: boolean
  isVip: boolean
}

/** What the viewer needs to read the whole document. Undefined if nothing is missing. */
function getLockReason({ cost_type, is_buy }: Document, { isLogin, isVip }: Viewer): DocumentAccess['lockReason'] {
  if (cost_type === 1) return isLogin ? undefined : 'login'
  if (cost_type === 2) return isVip ? undefined : 'membership'
  return is_buy === 1 ? undefined : 'price'
}

/** `isExpanded`: the user has asked for more than the first pages. */
export function getReadablePages(
  document: Document,
  { isExpanded, ...viewer }: Viewer & { isExpanded: boolean },
): DocumentAccess {
  const { pages_count, prev_imgs } = document
  const trialPages = prev_imgs.slice(0, TRIAL_PAGE_COUNT)
  // If the document has a price, the second trial page shows only after expanding.
  const firstPages = hasPrice(document) ? prev_imgs.slice(0, 1) : trialPages
  if (pages_count <= firstPages.length) return { pages: firstPages, canExpand: false }

  const lockReason = getLockReason(document, viewer)
  if (lockReason && lockReason !== 'price') return { pages: firstPages, canExpand: false, lockReason }
  if (!isExpanded) return { pages: firstPages, canExpand: true }
  if (!lockReason) return { pages: prev_imgs, canExpand: false }
  const hasLockedPages = pages_count > TRIAL_PAGE_COUNT
  return { pages: trialPages, canExpand: false, lockReason: hasLockedPages ? lockReason : undefined }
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
