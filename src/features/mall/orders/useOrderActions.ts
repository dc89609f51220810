import { cancelPresellOrder, orderAgain, receiveOrder, unOrderCancel } from '@/api/orders'
import type { OrderEntry } from '@/api/orders'
import { usePaying } from '@/domain/money/usePaying'
import { showModal, toast } from '@/platform/feedback'
import { openPage, topPage, usePage } from '@/platform/pages'
import { useTask } from '@/screen/useTask'
import type { Action } from '@/ui/action'
import { isPaying, owesBalance } from './orderState'
import { balancePayment, orderPayment } from './payments'

const NO_ANSWER = '没有收到服务器的答复，请看订单的最新状态'

type Order = Omit<OrderEntry, 'mer_count'>

/**
 * What can be done with an order, the likeliest last. `changed` runs when the server has done it.
 * The page that uses it holds a `PaymentSheet` for `paying`.
 */
export function useOrderActions(changed: () => unknown) {
  const page = usePage()
  const paying = usePaying(balancePayment, changed)
  orderPayment.onArrival(changed)

  const ask = async (content: string, confirmText: string) => (await showModal({ title: '提示', content, confirmText, cancelText: '再想想' })).confirm

  /** The page then shows what the server has, whether its answer came or not. */
  async function tell(answer: Promise<{ message?: string }>, done: string) {
    try {
      toast((await answer).message || done)
    } finally {
      await changed()
    }
  }

  const cancel = useTask(async ({ order_id, status }: Order) => {
    if (!await ask('确认取消该订单?', '取消订单')) return
    await tell(status === 0 ? unOrderCancel(order_id) : cancelPresellOrder(order_id), '订单已取消')
  }, NO_ANSWER)

  const receive = useTask(async ({ order_id }: Order) => {
    if (!await ask('请确认已收到商品并验收无误', '确认收货')) return
    await tell(receiveOrder(order_id), '已确认收货')
  }, NO_ANSWER)

  const again = useTask(async ({ order_id }: Order) => {
    const { data } = await orderAgain(order_id)
    if (topPage() === page) await openPage('/pages/users/order_confirm/index', { cartId: data.cart_id.join(',') })
  }, '暂时无法购买，请重试')

  function actionsFor(order: Order): Action[] {
    const { order_id, status, presellOrder, orderProduct, has_parcel, refunding } = order
    if (isPaying(order)) return []
    const refund = [
      ...refunding ? [{ label: '退款进度', run: () => openPage('/pages/users/refund/detail', { refund_order_id: refunding }) }] : [],
      ...orderProduct.some(({ refund_num }) => refund_num > 0) ? [{ label: '申请退款', run: () => openPage('/pages/users/refund/select', { order_id }) }] : [],
    ]
    const buyAgain = { label: '再次购买', run: () => again.run(order) }
    switch (status) {
      case 0: return [{ label: '取消订单', run: () => cancel.run(order) }, { label: '立即支付', run: () => openPage('/pages/order_details/stay', { order_id }) }]
      case 1: return owesBalance(presellOrder) ? presellOrder!.activeStatus === 1 ? [{ label: '支付尾款', run: () => paying.begin(order_id, presellOrder!.pay_price) }] : [] : refund
      case 2: return [
        ...has_parcel ? [{ label: '查看物流', run: () => openPage('/pages/users/goods_logistics/index', { orderId: order_id }) }] : [{ label: '配送详情', run: () => openPage('/pages/order_details/delivery', { order_id }) }],
        { label: '确认收货', run: () => receive.run(order) },
      ]
      case 3: return [...refund, { label: '去评价', run: () => openPage('/pages/users/goods_comment_con/index', { order_id }) }]
      default: return [buyAgain]
    }
  }

  return { actionsFor, cancel, paying }
}
