import { createOrder, getOrders, groupOrderDetail } from '@/api/orders'
import type { LineInfo, OrderConfirmResponse, OrderLine } from '@/api/orders'
import { toCents } from '@/domain/money/amount'
import { createOperation } from '@/session/operation'

interface Ordering {
  order: Parameters<typeof createOrder>[0]
  /** Answers to a shop's own form that aren't stored on the phone. They complete `order.extend`. */
  identityCards?: Record<string, string>
  /** The receiver: the same address may say something else by now. */
  receiver?: string
  /** What it costs, and which goods it is for: the order is known by them. */
  price: string
  goods: string[]
}

const nameGoods = ({ product, productAttr }: LineInfo, count: number) => [product.store_name, productAttr.sku, count].join()
const readLines = (lines: readonly OrderLine[] = []) => lines.map(({ cart_info, product_num }) => nameGoods(cart_info, product_num))

export const goodsOf = ({ order }: Pick<OrderConfirmResponse, 'order'>) => order.flatMap(({ list }) => list.map(line => nameGoods(line, line.cart_num))).sort()

/** Orders what is in the cart. */
export const ordering = createOperation('order', {
  secret: ['identityCards'],
  send: async ({ order, identityCards }: Ordering) => (await createOrder({ ...order, extend: { ...order.extend, ...identityCards } })).data,
  async find({ order, price, goods }, isNew) {
    for (const { order_id, status, orderProduct } of (await getOrders({ status: -1, page: 1, limit: 10 })).data.list) {
      if (!isNew(order_id)) continue
      // Paid by the call itself it stands there by shops, and its own number isn't known.
      if (status && readLines(orderProduct).every(line => goods.includes(line))) throw new Error('it may be this one')
      if (status) continue
      const { data } = await groupOrderDetail(order_id)
      const isIt = toCents(data.pay_price) === toCents(price) && data.orderList.flatMap(shop => readLines(shop.orderProduct)).sort().join() === goods.join()
      if (isIt) return { order_id: data.group_order_id, paid: data.paid, pay_type: order.pay_type }
    }
  },
  about: ({ order }) => order.cart_id.join(),
  among: () => '',
  means: ({ order: { key: _key, pay_type: _way, ...order }, identityCards, receiver, price }) => [order, identityCards, receiver, price],
  where: '我的订单',
  taken: '这些商品刚才已下单，本次修改未生效，请核对订单',
})
