import { visit } from '@/api/goods'

/** Counts a visit to a product list that was opened from a block. */
export function countVisit(type: 'gpuList' | 'cpLeasing' | 'newGoodsList' | 'specialOfferList') {
  const isMenu = type === 'gpuList' || type === 'cpLeasing'
  visit({ type, type_id: 0, source: 1, page: `${isMenu ? '/' : ''}pages/columnGoods/goods_list/index` }).catch(console.info)
}
