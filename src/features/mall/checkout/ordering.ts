import { createOrder, getOrders, groupOrderDetail } from '@/api/orders'
import type { LineInfo, OrderConfirmResponse } from '@/api/orders'
import { toCents } from '@/domain/money/amount'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'
import { readShops } from '../orders/groupOrder'

interface Ordering {
  order: Parameters<typeof createOrder>[0]
  /** What it costs, and which goods it is for: the order is known by them. */
  price: string
  goods: string
}

const listGoods = (lines: readonly { info: LineInfo, count: number }[]) =>
  JSON.stringify(lines.map(({ info: { product, productAttr }, count }) => [product.store_name, productAttr.sku, count]).sort())

export const goodsOf = ({ order }: OrderConfirmResponse) => listGoods(order.flatMap(({ list }) => list.map(line => ({ info: line, count: line.cart_num }))))

/** Orders what is in the cart. */
export const ordering = createOperation('order', {
  send: async ({ order }: Ordering) => (await createOrder(order)).data,
  async find({ order: { pay_type }, price, goods }, since) {
    for (const { order_id, status } of (await getOrders({ status: 0, page: 1, limit: 10 })).data.list) {
      if (status) continue // the second part of a presale
      const { data } = await groupOrderDetail(order_id)
      const lines = readShops(data).flatMap(({ orderProduct = [] }) => orderProduct.map(line => ({ info: line.cart_info, count: line.product_num })))
      const isIt = toCents(data.pay_price) === toCents(price) && listGoods(lines) === goods && readTime(data.create_time)!.getTime() >= since
      if (isIt) return { order_id: data.group_order_id, paid: data.paid, pay_type }
    }
  },
  about: ({ order }) => order.cart_id.join(),
  where: '我的订单',
})
