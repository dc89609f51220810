import { visit } from '@/api/goods'

/** Counts a visit to a product list that was opened from a block. */
export function countVisit(type: 'gpuList' | 'cpLeasing' | 'newGoodsList' | 'specialOfferList') {
  // The statistics know the lists that menus open by a path with a slash, and the others by one without.
  const isFromMenu = type === 'gpuList' || type === 'cpLeasing'
  // Lists have no id. `source` is always 1.
  visit({ type, type_id: 0, source: 1, page: `${isFromMenu ? '/' : ''}pages/columnGoods/goods_list/index` }).catch(console.info)
}
