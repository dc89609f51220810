import type { MallGoodsItem } from '@/api/goods'
import { toGoods } from '@/domain/goods/goods'
import { openGoods } from '@/domain/goods/openGoods'

/** A product that the user has saved or visited. */
export interface SavedGoods {
  /** Empty if the server sends none. Then the product can't be removed from the collection. */
  id: string
  name: string
  picture: string
  price: number | string
  /** Kind of sale; empty for normal sales. */
  saleLabel: string
  /** Reason why it can't be bought now. */
  unavailableReason: string
  open: () => unknown
}

/** By `product_type`. */
const saleLabels: Record<number, string> = { 1: '秒杀', 2: '预售', 3: '助力', 4: '拼团' }

export function toSavedGoods(item: MallGoodsItem): SavedGoods {
  const { id, name, picture, price } = toGoods(item)
  const type = item.product_type ?? 0
  const isOnSale = item.status === 1
  const endedReason = type > 0 ? '活动结束' : '已下架'
  return {
    id,
    name,
    picture,
    price,
    saleLabel: saleLabels[type] ?? '',
    unavailableReason: isOnSale ? '' : endedReason,
    open: () => openGoods(item),
  }
}
