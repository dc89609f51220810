import type { StoreDetail } from '@/api/stores'

/** 9999, 1万, 1.5万. Invalid numbers become 0. */
export function formatStoreCount(count?: number) {
  const number = Number(count) || 0
  if (number < 10_000) return String(number)
  return `${(number / 10_000).toFixed(number % 10_000 ? 1 : 0)}万`
}

/**
 * Number of products from the shop's record, otherwise from the loaded list. Some servers send 0 in `product_count`,
 * and the number in another field. Until the list has loaded, `sales` takes its place.
 */
export const getProductCount = (
  { product_count, goods_count, pro_count, spu_count, product_num, sales }: StoreDetail,
  listedCount = sales,
) => product_count || goods_count || pro_count || spu_count || product_num || listedCount

/** Average of the three scores, such as 4.9. Shops without a score for shipping count as not rated: 0.0. */
export function formatScore({ postage_score = 0, product_score = 0, service_score = 0 }: StoreDetail) {
  const average = (postage_score + product_score + service_score) / 3
  return (postage_score ? average : 0).toFixed(1)
}

/** Type of the seller, such as 企业入驻. */
export const getStoreType = ({ is_trader, type_name }: Pick<StoreDetail, 'is_trader' | 'type_name'>) =>
  is_trader ? '商家自营' : type_name || '个人入驻'

/** Whether the shop has paid a deposit (`is_margin` 10). Operators can hide this for all shops. */
export const isGoldSupplier = (
  { is_margin }: StoreDetail,
  { margin_ico_switch, margin_ico }: { margin_ico_switch: number; margin_ico: string },
) => margin_ico_switch === 1 && Boolean(margin_ico) && is_margin === 10
