import type { GoodsDetail } from '@/api/goods'
import { shortName } from '@/domain/orders/regions'

type Sold = Pick<GoodsDetail, 'is_sold' | 'stop_time' | 'presale' | 'group_buy'> & { skus: readonly { stock: number }[] }

/** Text of the button that buys at once. */
export function buyLabel({ stop_time, presale, group_buy }: Sold, joins = false) {
  if (group_buy) return joins ? '我要参团' : '发起拼团'
  if (presale) return presale.presell_type === 2 ? '支付定金' : '立即预订'
  return stop_time ? '立即抢购' : '立即购买'
}

/** Why a product can't be bought; empty when it can. */
export function getUnavailableReason({ is_sold, stop_time, skus }: Sold) {
  if (!is_sold) return stop_time ? '活动已结束' : '商品已下架'
  return skus.every(({ stock }) => !stock) ? '已售罄' : ''
}

type Freight = Pick<GoodsDetail, 'postage' | 'postage_grows' | 'postage_province' | 'undelivered' | 'order_model'>

function freightText({ postage, postage_grows, postage_province: province }: Freight) {
  if (province === '') return '运费因地区而异'
  const cost = Number(postage) > 0 ? `运费 ¥${postage}${postage_grows ? '起' : ''}` : '免运费'
  return province ? `至${shortName(province)}${cost}` : cost
}

/** Delivery time and cost. */
export function deliveryText({ presale, ...freight }: Freight & Pick<Sold, 'presale'>) {
  if (freight.order_model === 2) return '远程服务，无需配送'
  if (freight.undelivered) return `暂不配送至${shortName(freight.postage_province ?? '')}`
  const cost = freightText(freight)
  if (!presale) return `快递配送，${cost}`
  const paid = presale.presell_type === 2 ? '付尾款后' : '支付后'
  return `${presale.delivery_type === 1 ? paid : '预售结束后'}${presale.delivery_day}天内发货，${cost}`
}

/** `mode` of `SkuSheet` for this product. */
export function priceMode({ presale }: Sold) {
  if (!presale) return 'mall'
  return presale.presell_type === 2 ? 'deposit' : 'presale'
}
