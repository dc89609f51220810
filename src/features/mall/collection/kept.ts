import type { MallGoodsItem } from '@/api/goods'
import { readGoods } from '@/domain/goods/goods'
import { openGoods } from '@/domain/goods/openGoods'

/** A product that the user has saved or visited. */
export interface Kept {
  /** Empty when the product can't be removed. */
  id: string
  name: string
  picture: string
  price: number | string
  /** Kind of sale; empty for normal sales. */
  tag: string
  /** Why it can't be bought now. */
  over: string
  open: () => unknown
}

const tags: Record<number, string> = { 1: '秒杀', 2: '预售', 3: '助力', 4: '拼团' }

export function toKept(item: MallGoodsItem): Kept {
  const { id, name, picture, price } = readGoods(item)
  const type = item.product_type ?? 0
  const whyGone = type > 0 ? '活动结束' : '已下架'
  return { id, name, picture, price, tag: tags[type] ?? '', over: item.status === 1 ? '' : whyGone, open: () => openGoods(item) }
}
