import type { MallGoodsItem } from '@/api/goods'
import { screenSnapshot } from '@/session/screenSnapshot'
import { RECOMMENDED } from './categories'

const kept = screenSnapshot<readonly MallGoodsItem[]>('mall_goods')
const shown = new Map<string, readonly MallGoodsItem[]>()

/** The last known first page of a category. For the recommended products it is stored across app starts. */
export const getLastGoods = (category: string) => shown.get(category) ?? (category === RECOMMENDED.id ? kept.get() : undefined)

export function keepGoods(category: string, goods: readonly MallGoodsItem[]) {
  shown.set(category, goods)
  if (category === RECOMMENDED.id) kept.set(goods)
}
