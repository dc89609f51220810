import {
  createComputeBeansRechargeOrder,
  getComputeBeansRechargeOrderDetail,
  getComputeBeansRechargeOrders,
} from '@/api/beans'
import type { PayChannel } from '@/api/beans'
import { formatYuan, toCents } from '@/domain/money/amount'
import { createPayment, orderClosedError } from '@/domain/money/pay'
import { readPaymentStep } from './recharge'

/** The number of the newest unpaid order with this amount, for a new order whose reply has no number. */
async function findOrderNumber(cents: number) {
  const { list } = (await getComputeBeansRechargeOrders({ page: 1, limit: 20 })).data
  return list.find(order => order.status === 'pending' && toCents(order.amount_yuan) === cents)?.order_no
}

export const beansPayment = createPayment('beans', {
  async start({ cents }: { cents: number }, channel) {
    const envelope = await createComputeBeansRechargeOrder({
      amount_yuan: cents / 100,
      pay_channel: channel as PayChannel,
      pay_scene: 'app',
    })
    const step = readPaymentStep(envelope)
    if ('failed' in step) throw new Error(step.failed)
    const orderNumber = envelope.data?.order_no || (await findOrderNumber(cents).catch(() => undefined))
    // `step` contains `paid: 1` if the order is paid already.
    return { data: { order_id: orderNumber ?? '', paid: 0, ...step } }
  },
  async isPaid(_, orderNumber) {
    if (!orderNumber) return false
    const { status } = (await getComputeBeansRechargeOrderDetail(orderNumber)).data
    if (status === 'closed' || status === 'cancelled') throw orderClosedError
    return status === 'success'
  },
  askBeforeRepeating: ({ cents }) => `充值¥${formatYuan(cents)}的算力豆`,
  startFailureText: '充值下单失败',
  unconfirmedText: '支付成功，算力豆稍后到账', // the provider has confirmed the payment, the server hasn't yet
})
