import { watch } from 'vue'
import { cancelPresellOrder, getOrderDetail, orderAgain, receiveOrder } from '@/api/orders'
import type { OrderEntry, PresellOrder } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { showPaymentResult } from '@/domain/money/pay'
import { usePaymentSheet } from '@/domain/money/usePaymentSheet'
import { toast } from '@/platform/feedback'
import { openPage, topPage, usePage } from '@/platform/pages'
import { useTask } from '@/screen/useTask'
import type { Action } from '@/ui/action'
import { askForConfirmation } from '../askForConfirmation'
import { cancelUnpaidOrder } from './cancelUnpaidOrder'
import { getFreightNote, getReturnableLines, getReviewableLines } from './orderState'
import { isFullyRefunding, isPaying, owesFinalPayment } from './orderState'
import { finalPayment, orderPayment } from './payments'

/** An order from a list, or one with all details, which has no `mer_count`. */
type Order = Omit<OrderEntry, 'mer_count'>

/** Shops can change the final payment of a presale until it is made. */
const fetchFinalPrice = async (id: Id) => (await getOrderDetail(id)).data.presellOrder!.pay_price

/**
 * Actions for an order; the most likely one is last. `onChange` runs after each success. The page must contain
 * `<PaymentSheet :state="paymentSheet" />`.
 */
export function useOrderActions(onChange: () => unknown) {
  const page = usePage()
  const paymentSheet = usePaymentSheet(finalPayment, onChange)
  // These payments start on other pages. `paymentSheet` watches its own.
  orderPayment.onPaidLater(() => {
    showPaymentResult('paid')
    return onChange()
  })
  // After a failed payment, the price may have changed, or the time for it may be over.
  watch(
    () => paymentSheet.runningMethod,
    runningMethod => {
      if (!runningMethod && paymentSheet.open) void onChange()
    },
  )

  /** Cancels an unpaid order, or a presale of which only the deposit is paid. */
  const cancel = useTask(
    async ({ order_id, status }: Order) => {
      if (!(await askForConfirmation('确认取消该订单?', '取消订单'))) return
      const isUnpaid = status === 0
      if (isUnpaid) await cancelUnpaidOrder(order_id)
      else toast((await cancelPresellOrder(order_id)).message || '订单已取消')
      await onChange()
    },
    '订单取消失败，请重试',
    { key: ({ order_id }) => `cancel order ${order_id}` },
  )

  const receive = useTask(
    async ({ order_id }: Order) => {
      if (!(await askForConfirmation('请确认已收到商品并验收无误', '确认收货'))) return
      toast((await receiveOrder(order_id)).message || '已确认收货')
      await onChange()
    },
    '确认收货失败，请重试',
    { key: ({ order_id }) => `receive order ${order_id}` },
  )

  const reorder = useTask(
    async ({ order_id }: Order) => {
      const { data } = await orderAgain(order_id)
      if (topPage() === page) await openPage('/pages/users/order_confirm/index', { cartId: data.cart_id.join(',') })
    },
    '购买失败，请重试',
    { key: ({ order_id }) => `repeat order ${order_id}` },
  )

  const createAction = (label: string, task: typeof cancel, order: Order): Action => ({
    label,
    busy: task.isRunning(order),
    run: () => task.run(order),
  })

  const createTrackingAction = ({ order_id, has_parcel }: Order): Action =>
    has_parcel
      ? { label: '查看物流', run: () => openPage('/pages/users/goods_logistics/index', { orderId: order_id }) }
      : { label: '配送详情', run: () => openPage('/pages/order_details/delivery', { order_id }) }

  const createFinalPaymentAction = (order: Order, { pay_price }: PresellOrder): Action => ({
    label: '支付尾款',
    run: () =>
      paymentSheet.show(order.order_id, pay_price, {
        note: `尾款${getFreightNote(order)}`,
        price: () => fetchFinalPrice(order.order_id),
      }),
  })

  function getActions(order: Order): Action[] {
    if (isPaying(order)) return []
    const { order_id, status, presellOrder, refunding } = order

    // Each of these lists has one action, or none.
    const refundProgress = refunding
      ? [{ label: '退款进度', run: () => openPage('/pages/users/refund/detail', { refund_order_id: refunding }) }]
      : []
    const refundRequest = getReturnableLines(order).length
      ? [{ label: '申请退款', run: () => openPage('/pages/users/refund/select', { order_id }) }]
      : []
    const receipt = isFullyRefunding(order) ? [] : [createAction('确认收货', receive, order)]
    const review = getReviewableLines(order).length
      ? [{ label: '去评价', run: () => openPage('/pages/users/goods_comment_con/index', { order_id }) }]
      : []

    switch (status) {
      case 0: // to pay
        return [
          createAction('取消订单', cancel, order),
          { label: '立即支付', run: () => openPage('/pages/order_details/stay', { order_id }) },
        ]
      case 1: // to ship, or a presale that waits for its final payment
        if (!owesFinalPayment(presellOrder)) return [...refundProgress, ...refundRequest]
        // 1: the final payment is possible now.
        return presellOrder.activeStatus === 1 ? [createFinalPaymentAction(order, presellOrder)] : []
      case 2: // shipped
        return [createTrackingAction(order), ...receipt, ...refundProgress]
      case 3: // to review
        return [...refundProgress, ...refundRequest, ...review]
      default: // completed or closed
        return [...refundProgress, createAction('再次购买', reorder, order)]
    }
  }

  return { getActions, cancel, paymentSheet }
}
