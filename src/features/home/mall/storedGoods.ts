import type { MallGoodsItem } from '@/api/goods'
import { screenSnapshot } from '@/session/screenSnapshot'
import { RECOMMENDED } from './categories'

const snapshot = screenSnapshot<readonly MallGoodsItem[]>('mall_goods')
const firstPages = new Map<string, readonly MallGoodsItem[]>()

/** The last known first page of a category. For the recommended products it is stored across app starts. */
export const getStoredGoods = (categoryId: string) =>
  firstPages.get(categoryId) ?? (categoryId === RECOMMENDED.id ? snapshot.get() : undefined)

export function storeGoods(categoryId: string, goods: readonly MallGoodsItem[]) {
  firstPages.set(categoryId, goods)
  if (categoryId === RECOMMENDED.id) snapshot.set(goods)
}
