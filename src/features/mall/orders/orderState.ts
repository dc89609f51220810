import type { OrderEntry, OrderLine, PresellOrder } from '@/api/orders'
import { toCents } from '@/domain/money/amount'
import { finalPayment, orderPayment } from './payments'

/** `refund_num` of a product counts the pieces that can still be returned. */
type Order = Pick<
  OrderEntry,
  'order_id' | 'status' | 'presellOrder' | 'refunding' | 'total_num' | 'refunded_num' | 'orderProduct'
>

/** By `status`. */
const statusLabels = ['待付款', '待发货', '待收货', '待评价', '已完成', '已关闭']

/** Status of a presale's final payment, by `activeStatus`. */
export const presaleStatusLabels = ['未开始', '等待买家付尾款', '交易已关闭']

export const owesFinalPayment = (presale?: PresellOrder): presale is PresellOrder =>
  presale !== undefined && !presale.paid

/** For the final payment of a presale, which includes the freight. Empty if there is none. */
export function getFreightNote({ presellOrder, orderProduct }: Pick<OrderEntry, 'presellOrder' | 'orderProduct'>) {
  const goodsCents = orderProduct.reduce(
    (sum, { cart_info, product_num }) => sum + toCents(cart_info.productPresellAttr?.final_price || 0) * product_num,
    0,
  )
  return goodsCents && toCents(presellOrder?.pay_price) > goodsCents ? '(含运费)' : ''
}

/**
 * Whether a payment may still arrive. Until the server has confirmed it, the order has no actions. A presale has
 * `status` 1 once its deposit is paid.
 */
export const isPaying = ({ order_id, status, presellOrder }: Order) =>
  (status === 0 && orderPayment.isPending(order_id)) ||
  (status === 1 && owesFinalPayment(presellOrder) && finalPayment.isPending(order_id))

/** Number of pieces in the running refund, whose id is `refunding`. */
export function countRefundingPieces({ refunding, total_num, refunded_num = 0, orderProduct }: Order) {
  if (!refunding) return 0
  const returnableCount = orderProduct.reduce((sum, { refund_num }) => sum + refund_num, 0)
  return total_num - refunded_num - returnableCount
}

/** The products of which some pieces can still be returned. */
export const getReturnableLines = ({ orderProduct }: Pick<Order, 'orderProduct'>) =>
  orderProduct.filter(({ refund_num }) => refund_num > 0)

/** Whether everything that is left of the order is being refunded. */
export const isFullyRefunding = (order: Order) => Boolean(order.refunding) && !getReturnableLines(order).length

/**
 * The products that the buyer can still review: not those that were refunded, or are about to be, of which no piece can
 * be returned any more.
 */
export function getReviewableLines({
  orderProduct,
  refunding,
  refunded_num,
}: Pick<Order, 'orderProduct' | 'refunding' | 'refunded_num'>): OrderLine[] {
  const hasRefund = Boolean(refunding || refunded_num) // without one, the time for returns may be over
  return orderProduct.filter(({ is_reply, refund_num }) => !is_reply && (refund_num > 0 || !hasRefund))
}

/** Status of an order. A presale isn't shipped before its final payment. */
export function getStatusLabel(order: Order) {
  if (isPaying(order)) return '支付确认中'
  if (isFullyRefunding(order)) return '退款中'
  const { status, presellOrder } = order
  return status === 1 && owesFinalPayment(presellOrder)
    ? presaleStatusLabels[presellOrder.activeStatus]!
    : statusLabels[status]!
}
