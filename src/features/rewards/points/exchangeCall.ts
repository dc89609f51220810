import type { Id } from '@/api/parameters'
import {
  createPointsOrder,
  delPointsOrder,
  getPointsOrder,
  getPointsOrders,
  payPointsOrder,
  receivePointsOrder,
} from '@/api/points'
import type { ExchangedGoods, PointsOrder } from '@/api/points'
import { createPayment, orderClosedError } from '@/domain/money/pay'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { createDeletion, isRefused } from '@/session/deletion'
import { isFinalRefusal } from '@/session/refusals'

interface Exchange {
  order: Parameters<typeof createPointsOrder>[0]
  /** The products, as `describeGoods` returns them, to recognise the order. */
  goods: string
  /**
   * Name, phone and address of the recipient. They aren't sent: the server knows them from the previewed order, which
   * `key` identifies.
   */
  receiver: string
  /** The recipient's name alone, for the question whether to order again. */
  receiverName?: string
}

/** Name, variant and number of each product, as a text to compare orders by. */
export const describeGoods = (lines: readonly { info?: ExchangedGoods; count: number }[]) =>
  JSON.stringify(lines.map(({ info, count }) => [info?.product.store_name, info?.productAttr.sku, count]))

const describeOrderedGoods = ({ orderProduct }: PointsOrder) =>
  describeGoods(orderProduct.map(({ cart_info, product_num }) => ({ info: cart_info, count: product_num })))

const fetchLatest = async () => (await getPointsOrders({ page: 1, limit: 10 })).data.list

/** Orders products for points. If money is due as well, the order stays unpaid. */
export const exchangeCall = createIdempotentCall('points_order', {
  send: async ({ order }: Exchange) => (await createPointsOrder(order)).data,
  existingIds: async () => (await fetchLatest()).map(({ order_id }) => order_id),
  async find({ order, goods }, isNew) {
    const newOrder = (await fetchLatest()).find(
      row => isNew(row.order_id) && row.mark === order.mark && describeOrderedGoods(row) === goods,
    )
    return newOrder && { order_id: newOrder.order_id, paid: newOrder.paid, pay_type: order.pay_type }
  },
  scope: ({ goods }) => goods,
  fingerprint: ({ order: { mark }, goods, receiver }) => [mark, goods, receiver],
  resultPage: '兑换记录',
  askBeforeRepeating({ goods, receiverName }) {
    const names = (JSON.parse(goods) as string[][]).map(([name]) => name)
    return `兑换“${names.join('”“')}”${receiverName ? `寄给${receiverName}` : ''}`
  },
})

/** Pays the money part of an order. */
export const pointsPayment = createPayment('points_order', {
  start: (id: Id, way) => payPointsOrder(id, way),
  async isPaid(id) {
    try {
      return (await getPointsOrder(id)).data.paid === 1
    } catch (error) {
      throw isFinalRefusal(error) ? orderClosedError : error // the server deletes orders that aren't paid in time
    }
  },
  scope: id => id,
})

/** Whether the user may have paid without the server knowing it yet. */
export const isPaymentPending = ({ order_id, paid }: Pick<PointsOrder, 'order_id' | 'paid'>) =>
  !paid && pointsPayment.isPending(order_id)

/** Confirms that the goods have arrived. */
export const receiptCall = createIdempotentCall('points_receipt', {
  async send(id: number) {
    await receivePointsOrder(id)
    return true
  },
  find: async id => ((await getPointsOrder(id)).data.status >= 2 ? true : undefined), // 2: received
  scope: id => id,
  mayArriveTwice: true,
})

export const exchangeDeletion = createDeletion('points_removal', {
  remove: (id: number) => delPointsOrder(id),
  isGone: id => isRefused(getPointsOrder(id)),
})
