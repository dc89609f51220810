import type { ExchangeChoice, PointsOrder, PointsOrderPreview } from '@/api/points'
import { toCents } from '@/domain/money/amount'
import { NO_WAY } from '@/domain/money/payWays'

/** What is exchanged, as the checkout's address carries it. */
export const writeChoice = ({ product_id, cart_num, unique }: ExchangeChoice) => [product_id, cart_num, unique].join('-')

export function readChoice(text = ''): ExchangeChoice {
  const [, product_id, cart_num, unique = ''] = /^(\d+)-(\d+)-(.*)$/.exec(text) ?? []
  return { product_id: Number(product_id), cart_num: Number(cart_num), unique }
}

interface Exchange {
  preview: PointsOrderPreview
  hasReceiver: boolean
  /** How the money beside the points is paid. */
  way: string
}

/** Why the exchange can't be made; nothing when it can. */
export function whyNot({ preview, hasReceiver, way }: Exchange) {
  const { true_integral, order_total_integral, order_pay_price, cartInfo } = preview
  if (!hasReceiver) return '请选择收货地址'
  if (cartInfo.some(({ list }) => list.some(({ undelivered }) => undelivered))) return '此商品不支持该区域配送'
  if (true_integral < order_total_integral) return '积分不足，无法兑换'
  return toCents(order_pay_price) && !way ? NO_WAY : ''
}

/** How an order stands. */
export function stateText({ paid, status }: Pick<PointsOrder, 'paid' | 'status'>) {
  if (!paid) return '待付款'
  return ['待发货', '待收货'][status] ?? '已完成'
}

/** It came by parcel, and its way can be followed. */
export const isByParcel = ({ delivery_type }: Pick<PointsOrder, 'delivery_type'>) => delivery_type === 1 || delivery_type === 'express'
