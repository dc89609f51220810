import { getOrderDetail, getPayResult, groupOrderDetail, payOrder } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { createPayment, orderClosedError } from '@/domain/money/pay'
import { isRefused } from '@/session/deletion'

/** Pays all orders of one checkout together. */
export const orderPayment = createPayment('order', {
  start: (id: Id, method) => payOrder(id, method),
  async isPaid(id) {
    if ((await getPayResult(id)).data.paid === 1) return true
    if (await isRefused(groupOrderDetail(id))) throw orderClosedError // closed orders can't be read
    return false
  },
  scope: id => id,
})

/** Pays the rest of a presale after its deposit. */
export const finalPayment = createPayment('order_balance', {
  start: (id: Id, method) => payOrder(id, method, 1 /* the final payment */),
  async isPaid(id) {
    const { paid, activeStatus } = (await getOrderDetail(id)).data.presellOrder ?? {}
    const hasExpired = activeStatus === 2
    if (!paid && hasExpired) throw orderClosedError
    return paid === 1
  },
  scope: id => id,
})
