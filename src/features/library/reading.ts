import type { DocumentRecord } from '@/api/library'

type Document = Pick<DocumentRecord, 'cost_type' | 'is_buy' | 'pages_count' | 'prev_imgs'>

/** What is in front of a reader, and what stands between them and the rest. */
export interface Reading {
  pages: DocumentRecord['prev_imgs']
  /** There is more to see for whoever goes on. */
  more: boolean
  /** Why there isn't: a login, a membership or the price. */
  missing?: 'login' | 'membership' | 'price'
}

/** What anybody may read. */
const TRIAL = 2

/** `goesOn`: the person has asked for more than what was there first. */
export function readOn({ cost_type, is_buy, pages_count, prev_imgs }: Document, { isLogin, isVip, goesOn }: { isLogin: boolean, isVip: boolean, goesOn: boolean }): Reading {
  const isSold = cost_type > 2
  const first = prev_imgs.slice(0, isSold ? 1 : TRIAL)
  if (pages_count <= first.length) return { pages: first, more: false }
  const mayReadAll = { 1: isLogin, 2: isVip, 3: is_buy === 1, 4: is_buy === 1 }[cost_type]
  if (mayReadAll) return goesOn ? { pages: prev_imgs, more: false } : { pages: first, more: true }
  if (!isSold) return { pages: first, more: false, missing: cost_type === 1 ? 'login' : 'membership' }
  return goesOn ? { pages: prev_imgs.slice(0, TRIAL), more: false, missing: 'price' } : { pages: first, more: true }
}

/** Stands at every document. */
export const publisher = 'Orvane'

export const accessNames: Readonly<Record<number, string>> = { 1: '注册限免', 2: 'VIP免费', 3: '付费精选', 4: '付费精选' }
