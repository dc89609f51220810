import type { GroupOrder, UnpaidShopOrder } from '@/api/orders'

/** Orders for beans have numbers of their own. */
export const isRecharge = (number = '') => /^rcb/i.test(number)

/** The shops' parts of a checkout; a single one also comes without a list around it. */
export function readShops(order: GroupOrder): UnpaidShopOrder[] {
  const list = [order.orderList, order.order_list].find(Array.isArray)
  if (list) return list
  const lines = [order.orderProduct, order.order_product].find(found => found?.length)
  return lines ? [{ ...order, orderProduct: lines, merchant: order.merchant ?? order.storeInfo }] : []
}
