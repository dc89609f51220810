/*
 * Connects recharging beans to the shared payment flow: creates the order, reads the provider's
 * data from the reply, and asks the server whether the order is paid.
 */
import { createComputeBeansRechargeOrder, getComputeBeansRechargeOrderDetail } from '@/api/beans'
import type { PayChannel } from '@/api/beans'
import { isRecord } from '@/domain/fields'
import { readRechargeOrder } from '@/domain/market/rechargeOrder'
import { formatYuan } from '@/domain/money/amount'
import { createPayment } from '@/domain/money/pay'
import { readPaymentStep } from './recharge'

export const beansPayment = createPayment('beans', {
  async start({ cents }: { cents: number }, channel) {
    // The app counts in cents, the server in yuan: 1250 becomes 12.5.
    const envelope = await createComputeBeansRechargeOrder({ amount_yuan: cents / 100, pay_channel: channel as PayChannel, pay_scene: 'app' })
    const step = readPaymentStep(envelope)
    if ('failed' in step) throw new Error(step.failed)
    // The spread comes last, so `paid: 1` from the step replaces the 0.
    return { data: { order_id: isRecord(envelope.data) ? String(envelope.data.order_no ?? '') : '', paid: 0, ...step } }
  },
  // Without an order number, the answer is false and no request is made.
  isPaid: async (_, order) => Boolean(order) && readRechargeOrder((await getComputeBeansRechargeOrderDetail(order!)).data).isPaid,
  wish: ({ cents }) => `充值¥${formatYuan(cents)}的算力豆`,
  notBegun: '充值下单失败',
  late: '支付成功，算力豆稍后到账',
})
