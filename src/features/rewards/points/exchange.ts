import type { ExchangeChoice, PointsOrderPreview } from '@/api/points'
import { toCents } from '@/domain/money/amount'
import { NO_PRICE } from '@/domain/money/pay'
import { NO_PAYMENT_METHOD } from '@/domain/money/paymentMethods'

/** The chosen product, variant and quantity as a text, for the query of the checkout page. */
export const serializeChoice = ({ product_id, cart_num, unique }: ExchangeChoice) =>
  [product_id, cart_num, unique].join('-')

export function parseChoice(text = ''): ExchangeChoice {
  const [, product_id, cart_num, unique = ''] = /^(\d+)-(\d+)-(.*)$/.exec(text) ?? []
  return { product_id: Number(product_id), cart_num: Number(cart_num), unique }
}

interface Exchange {
  preview: PointsOrderPreview
  hasReceiver: boolean
  /** Payment method for the money part. */
  paymentMethod: string
}

/** Why the order can't be placed. Empty if it can. */
export function getExchangeError({ preview, hasReceiver, paymentMethod }: Exchange) {
  const { true_integral, order_total_integral, order_pay_price, cartInfo } = preview
  if (!hasReceiver) return '请选择收货地址'
  if (cartInfo.some(({ list }) => list.some(({ undelivered }) => undelivered))) return '此商品不支持该区域配送'
  if (true_integral < order_total_integral) return '积分不足，无法兑换'
  const cents = toCents(order_pay_price || 0) // missing if the products cost only points
  if (Number.isNaN(cents)) return NO_PRICE
  return cents && !paymentMethod ? NO_PAYMENT_METHOD : ''
}
