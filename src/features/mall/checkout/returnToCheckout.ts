import type { Id } from '@/api/parameters'
import { chooseAddress } from '@/domain/orders/chosenAddress'
import { goBack, pages, replacePage } from '@/platform/pages'

/** Ids of the current order, which the address pages pass on. */
export interface OrderKeys {
  cartId?: string
  pinkId?: string
  couponId?: string
}

/** Checkout pages for money and for points. */
const checkouts = ['/pages/users/order_confirm/index', '/pages/points_mall/integral_order']

/** Returns to the checkout page below, with everything that was typed there. Opens a new one if there is none. */
export function returnToCheckout({ cartId = '', pinkId = '0', couponId = '0' }: OrderKeys, addressId: Id) {
  const stack = pages.value
  const index = stack.findLastIndex(({ path, query }) => checkouts.includes(path) && query.cartId === cartId)
  if (index < 0) return replacePage('/pages/users/order_confirm/index', { is_address: 1, cartId, addressId, pinkId, couponId })
  chooseAddress(cartId, addressId)
  goBack(stack.length - 1 - index)
}
