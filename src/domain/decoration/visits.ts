import { visit } from '@/api/goods'

/** Counts a visit to a product list that was opened from a block. */
export function countVisit(type: 'gpuList' | 'cpLeasing' | 'newGoodsList' | 'specialOfferList') {
  // In the statistics, the path of a list that was opened from a menu begins with a slash, and that of the others doesn't.
  const isFromMenu = type === 'gpuList' || type === 'cpLeasing'
  // Lists have no id. `source` is always 1.
  visit({ type, type_id: 0, source: 1, page: `${isFromMenu ? '/' : ''}pages/columnGoods/goods_list/index` }).catch(console.info)
}
