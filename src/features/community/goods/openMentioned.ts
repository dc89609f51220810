import type { MallGoodsItem } from '@/api/goods'
import { openGoods } from '@/domain/goods/openGoods'

const sellableTypes = [0, 1, 2, 4, 40]

/** Does nothing for unknown types of products. */
export function openMentioned(spu: MallGoodsItem, author: string) {
  if (sellableTypes.includes(spu.product_type ?? 0)) void openGoods(spu, author)
}

/** Why the product can't be bought. Empty if it can. */
export function getUnavailableReason({ status = 1, stock, product_type }: MallGoodsItem) {
  if (status !== 1) return product_type ? '活动结束' : '已下架'
  return stock === 0 ? '已售罄' : ''
}
