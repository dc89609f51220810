import { getOrderDetail, getPayResult, payOrder } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { createPayment } from '@/domain/money/pay'

/** All that was ordered in one checkout. */
export const orderPayment = createPayment('order', {
  start: (id: Id, way) => payOrder(id, way),
  isPaid: async id => (await getPayResult(id)).data.paid === 1,
  about: id => id,
})

/** The second part of a presale. */
export const balancePayment = createPayment('order_balance', {
  start: (id: Id, way) => payOrder(id, way, 1),
  isPaid: async id => (await getOrderDetail(id)).data.presellOrder?.paid === 1,
  about: id => id,
})
