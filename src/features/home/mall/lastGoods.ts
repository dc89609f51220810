import type { MallGoodsItem } from '@/api/goods'
import { storage } from '@/platform/storage'
import { RECOMMENDED } from './categories'

const KEPT = 'mall_goods'
const shown = new Map<string, readonly MallGoodsItem[]>()

/** The first goods that a category had when it was shown last; of what is recommended also those of the last run. */
export function getLastGoods(category: string) {
  const kept = category === RECOMMENDED.id ? storage.get<MallGoodsItem[]>(KEPT) : undefined
  return shown.get(category) ?? (Array.isArray(kept) ? kept : undefined)
}

export function keepGoods(category: string, goods: readonly MallGoodsItem[]) {
  shown.set(category, goods)
  if (category === RECOMMENDED.id) storage.set(KEPT, goods)
}
