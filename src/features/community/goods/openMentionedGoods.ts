import type { MallGoodsItem } from '@/api/goods'
import { openGoods } from '@/domain/goods/openGoods'

/**
 * The values of `product_type` that `openGoods` knows: usual products, flash sales, presales, group buys, and the
 * status of a group buy.
 */
const openableTypes = [0, 1, 2, 4, 40]

/** The post's author gets credit for the visit. Does nothing for unknown types of products. */
export function openMentionedGoods(spu: MallGoodsItem, authorId: string) {
  if (openableTypes.includes(spu.product_type ?? 0)) void openGoods(spu, authorId)
}

/** Why the product can't be bought. Empty if it can. */
export function getUnavailableReason({ status = 1, stock, product_type }: MallGoodsItem) {
  const isPromotion = Boolean(product_type)
  if (status !== 1) return isPromotion ? '活动结束' : '已下架'
  return stock === 0 ? '已售罄' : ''
}
