import type { GoodsDetail } from '@/api/goods'

type Sold = Pick<GoodsDetail, 'is_sold' | 'stop_time' | 'presale' | 'group_buy' | 'postage'> & { skus: readonly { stock: number }[] }

/** The word that buys a product at once, as it is sold. */
export function buyWord({ stop_time, presale, group_buy }: Sold, joins = false) {
  if (group_buy) return joins ? '我要参团' : '发起拼团'
  if (presale) return presale.presell_type === 2 ? '支付定金' : '立即预订'
  return stop_time ? '立即抢购' : '立即购买'
}

/** Why a product can't be bought; nothing when it can. */
export function whyNot({ is_sold, stop_time, skus }: Sold) {
  if (!is_sold) return stop_time ? '活动已结束' : '商品已下架'
  return skus.every(({ stock }) => !stock) ? '已售罄' : ''
}

export function deliveryText({ postage, presale }: Sold) {
  const cost = Number(postage) > 0 ? `运费 ¥${postage}` : '免运费'
  if (!presale) return `快递配送，${cost}`
  const paid = presale.presell_type === 2 ? '付尾款后' : '支付后'
  return `${presale.delivery_type === 1 ? paid : '预售结束后'}${presale.delivery_day}天内发货，${cost}`
}

/** How the sheet that chooses a variant shows its price. */
export function priceMode({ presale }: Sold) {
  if (!presale) return 'mall'
  return presale.presell_type === 2 ? 'deposit' : 'presale'
}
