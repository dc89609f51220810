import { getOrderDetail, getPayResult, groupOrderDetail, payOrder } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { createPayment, orderClosedError } from '@/domain/money/pay'
import { isRefused } from '@/session/deletion'

/** Pays all orders of one checkout together. */
export const orderPayment = createPayment('order', {
  start: (id: Id, method) => payOrder(id, method),
  async isPaid(id) {
    // Both are read at once: one after the other, they would exceed the time limit of a check on a slow line.
    const isClosed = isRefused(groupOrderDetail(id)) // closed orders can't be read
    isClosed.catch(() => {}) // nobody waits for it once the order is paid
    if ((await getPayResult(id)).data.paid === 1) return true
    if (await isClosed) throw orderClosedError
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
