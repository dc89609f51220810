import type { MallGoodsItem } from '@/api/goods'
import { openGoods } from '@/domain/goods/openGoods'

const sold = [0, 1, 2, 4, 40]

/** What is sold in no way that the app knows opens nothing. */
export function openMentioned(spu: MallGoodsItem, author: string) {
  if (sold.includes(spu.product_type ?? 0)) void openGoods(spu, author)
}
