import { createOrder, getOrders, groupOrderDetail } from '@/api/orders'
import type { LineInfo, OrderConfirmResponse, OrderLine } from '@/api/orders'
import { toCents } from '@/domain/money/amount'
import { createIdempotentCall } from '@/session/createIdempotentCall'

export interface OrderInput {
  order: Parameters<typeof createOrder>[0]
  /** Identity card numbers, which are never stored on the phone. They complete `order.extend`. */
  identityCards?: Record<string, string>
  /** Name, phone and address of the receiver, for the `fingerprint`: an edited address keeps its `address_id`. */
  receiver?: string
  /** Price and goods identify the order after a lost reply. `goods` is the result of `describeGoods`. */
  price: string
  goods: string[]
}

const describeLine = ({ product, productAttr }: LineInfo, count: number) =>
  [product.store_name, productAttr.sku, count].join()
const describeLines = (lines: readonly OrderLine[] = []) =>
  lines.map(({ cart_info, product_num }) => describeLine(cart_info, product_num))

/** Name, variant and quantity of each product, sorted. */
export const describeGoods = ({ order }: Pick<OrderConfirmResponse, 'order'>) =>
  order.flatMap(({ list }) => list.map(line => describeLine(line, line.cart_num))).sort()

const fetchLatest = async () => (await getOrders({ status: -1 /* all */, page: 1, limit: 10 })).data.list

/** Orders goods from the cart. */
export const orderCall = createIdempotentCall('order', {
  secret: ['identityCards'],
  send: async ({ order, identityCards }: OrderInput) =>
    (await createOrder({ ...order, extend: { ...order.extend, ...identityCards } })).data,
  existingIds: async () => (await fetchLatest()).map(({ order_id }) => order_id),
  async find({ order, price, goods }, isNew) {
    for (const { order_id, status, orderProduct } of await fetchLatest()) {
      if (!isNew(order_id)) continue
      const isPaid = Boolean(status) // an unpaid order has status 0 or none
      if (isPaid) {
        // Once an order is paid, such as from the balance, the list has an entry for each shop, without the id of the
        // whole order. So an entry that may belong to this order leaves the outcome unknown.
        const mayBePart = describeLines(orderProduct).every(line => goods.includes(line))
        if (mayBePart) throw new Error('this may be the order whose reply was lost')
        continue
      }
      const { data } = await groupOrderDetail(order_id) // an unpaid entry has the id of the whole order
      const orderedGoods = data.orderList.flatMap(shop => describeLines(shop.orderProduct)).sort()
      const isSameOrder = toCents(data.pay_price) === toCents(price) && orderedGoods.join() === goods.join()
      if (isSameOrder) return { order_id: data.group_order_id, paid: data.paid, pay_type: order.pay_type }
    }
  },
  scope: ({ order }) => order.cart_id.join(),
  // The same order may be sent again with a newer preview (`key`) or another payment method.
  // Fingerprints are kept in memory only, so this one can contain `identityCards`.
  fingerprint: ({ order: { key: _key, pay_type: _method, ...order }, identityCards, receiver, price }) => [
    order,
    identityCards,
    receiver,
    price,
  ],
  resultPage: '我的订单',
  action: ({ price }) => `提交¥${price}的订单`,
  conflictText: '这些商品刚才已下单，本次修改未生效，请核对订单',
})
