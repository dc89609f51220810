import type { GoodsDetail } from '@/api/goods'
import { shortenRegionName } from '@/domain/orders/regions'

/** Whether a presale is paid in two parts: first a deposit, and the rest later. */
export const hasDeposit = <Presale extends { presell_type: 1 | 2 }>(presale?: Presale): presale is Presale =>
  presale?.presell_type === 2

type GoodsOnSale = Pick<GoodsDetail, 'is_sold' | 'stop_time' | 'presale' | 'group_buy'> & {
  skus: readonly { stock: number }[]
}

/** Text of the button that buys at once. `stop_time` is the end of a sale, otherwise 0. */
export function getBuyLabel({ stop_time, presale, group_buy }: GoodsOnSale, isJoining = false) {
  if (group_buy) return isJoining ? '我要参团' : '发起拼团'
  if (presale) return hasDeposit(presale) ? '支付定金' : '立即预订'
  return stop_time ? '立即抢购' : '立即购买'
}

/** Reason why a product can't be bought; empty when it can. `is_sold` means on sale, not sold out. */
export function getUnavailableReason({ is_sold, stop_time, skus }: GoodsOnSale) {
  if (!is_sold) return stop_time ? '活动已结束' : '商品已下架'
  return skus.every(({ stock }) => !stock) ? '已售罄' : ''
}

type Freight = Pick<GoodsDetail, 'postage' | 'postage_grows' | 'postage_province' | 'undelivered' | 'order_model'>

/**
 * `postage_province` is the buyer's province, if the freight depends on it. It is empty while the province is unknown.
 */
function getFreightText({ postage, postage_grows, postage_province: province }: Freight) {
  if (province === '') return '运费因地区而异'
  const freeText = postage_grows ? '1件免运费，多件另计' : '免运费'
  const priceText = `运费 ¥${postage}${postage_grows ? '起' : ''}`
  const cost = Number(postage) > 0 ? priceText : freeText
  return province ? `至${shortenRegionName(province)}${cost}` : cost
}

/** Delivery time and cost. */
export function getDeliveryText({ presale, ...freight }: Freight & Pick<GoodsOnSale, 'presale'>) {
  const isRemoteService = freight.order_model === 2
  if (isRemoteService) return '远程服务，无需配送'
  if (freight.undelivered) return `暂不配送至${shortenRegionName(freight.postage_province ?? '')}`
  const cost = getFreightText(freight)
  if (!presale) return `快递配送，${cost}`
  const { delivery_type, delivery_day } = presale
  const countsFromPayment = delivery_type === 1
  const afterPayment = hasDeposit(presale) ? '付尾款后' : '支付后'
  const start = countsFromPayment ? afterPayment : '预售结束后'
  const period = delivery_day ? `${delivery_day}天内` : ''
  return `${start}${period}发货，${cost}`
}

/** `mode` of `SkuSheet` for this product. */
export function getPriceMode({ presale }: GoodsOnSale) {
  if (!presale) return 'mall'
  return hasDeposit(presale) ? 'deposit' : 'presale'
}
