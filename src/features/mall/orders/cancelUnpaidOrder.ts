import { getPayResult, unOrderCancel } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { showModal, toast } from '@/platform/feedback'
import { isRefusal } from '@/session/errors'

const wasPaid = (id: Id) =>
  getPayResult(id).then(
    ({ data }) => data.paid === 1,
    () => false,
  )

/** Cancels an unpaid order. If it was just paid on another device, explains how to get a refund, and returns false. */
export async function cancelUnpaidOrder(id: Id) {
  try {
    const { message } = await unOrderCancel(id)
    toast(message || '订单已取消')
    return true
  } catch (error) {
    const isPaid = isRefusal(error) && (await wasPaid(id))
    if (!isPaid) throw error
    await showModal({ content: '订单刚刚已付款，无法直接取消。如需退款，请在订单里申请。', showCancel: false })
    return false
  }
}
