import { visit } from '@/api/goods'

/**
 * Counts a visit to a product list. Lists of the first two types are opened from the block `menus`, the others from
 * `pictureCube`.
 */
export function countVisit(type: 'gpuList' | 'cpLeasing' | 'newGoodsList' | 'specialOfferList') {
  // In the statistics, only the path of a list that was opened from `menus` begins with a slash.
  const isFromMenu = type === 'gpuList' || type === 'cpLeasing'
  // Lists have no id. `source` is always 1.
  visit({ type, type_id: 0, source: 1, page: `${isFromMenu ? '/' : ''}pages/columnGoods/goods_list/index` }).catch(
    console.info,
  )
}
