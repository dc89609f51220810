import type { MallGoodsItem } from '@/api/goods'
import { readGoods } from '@/domain/goods/goods'
import { openGoods } from '@/domain/goods/openGoods'

/** Something that a person has collected or looked at. */
export interface Kept {
  /** Only what has one can be taken out. */
  id: string
  name: string
  picture: string
  price: number | string
  /** How it is sold, when not as usual. */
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
