import { visit } from '@/api/goods'

/**
 * Counts a visit to a product list. Lists of the first two types are opened from the block `menus`, the others from
 * `pictureCube`.
 */
export function countVisit(type: 'gpuList' | 'cpLeasing' | 'newGoodsList' | 'specialOfferList') {
  // In the statistics, only the path of a list that was opened from `menus` begins with a slash.
  const isFromMenu = type === 'gpuList' || type === 'cpLeasing'
  const page = `${isFromMenu ? '/' : ''}pages/columnGoods/goods_list/index`
  visit({ type, type_id: 0, source: 1, page }).catch(console.info) // lists have no id, and `source` is always 1
}
