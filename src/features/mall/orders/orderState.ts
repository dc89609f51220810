import type { OrderEntry, PresellOrder } from '@/api/orders'
import { balancePayment, orderPayment } from './payments'

type Order = Pick<OrderEntry, 'order_id' | 'status' | 'presellOrder' | 'refunding' | 'total_num' | 'refunded_num' | 'orderProduct'>

const states = ['待付款', '待发货', '待收货', '待评价', '已完成', '已关闭']

/** Status of a presale's second payment. */
export const presaleStates = ['未开始', '等待买家付尾款', '交易已关闭']

export const owesBalance = (presale?: PresellOrder): presale is PresellOrder => presale !== undefined && !presale.paid

/** The payment may still arrive. Until the server knows, there are no other actions. */
export const isPaying = ({ order_id, status, presellOrder }: Order) =>
  (status === 0 && orderPayment.isUnderWay(order_id)) || (status === 1 && owesBalance(presellOrder) && balancePayment.isUnderWay(order_id))

/** Number of pieces in a running refund. */
export const countInRefund = ({ refunding, total_num, refunded_num = 0, orderProduct }: Order) =>
  refunding ? orderProduct.reduce((count, { refund_num }) => count - refund_num, total_num - refunded_num) : 0

/** Everything that is left of the order is being refunded. */
export const isInRefund = (order: Order) => Boolean(order.refunding) && order.orderProduct.every(({ refund_num }) => !refund_num)

/** Status of an order. A presale can't be shipped before its second payment. */
export function stateText(order: Order) {
  if (isPaying(order)) return '支付确认中'
  if (isInRefund(order)) return '退款中'
  const { status, presellOrder } = order
  return status === 1 && owesBalance(presellOrder) ? presaleStates[presellOrder.activeStatus]! : states[status]!
}
