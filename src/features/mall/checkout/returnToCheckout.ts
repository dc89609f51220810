import type { Id } from '@/api/parameters'
import { chooseAddress } from '@/domain/orders/chosenAddress'
import { goBack, pages, replacePage } from '@/platform/pages'

/** Ids of the current order. The address pages pass them on to each other and back to the checkout. */
export interface OrderIds {
  cartId?: string
  /** The group buy that the user joins. */
  pinkId?: string
  couponId?: string
}

/** Checkout pages for money and for points. */
const checkoutPaths = ['/pages/users/order_confirm/index', '/pages/points_mall/integral_order']

/** Returns to the checkout page below, with everything that was typed there. Opens a new one if there is none. */
export function returnToCheckout({ cartId = '', pinkId = '0', couponId = '0' }: OrderIds, addressId: Id) {
  const stack = pages.value
  const index = stack.findLastIndex(({ path, query }) => checkoutPaths.includes(path) && query.cartId === cartId)
  // `is_address` is part of the public interface: nothing in this app reads it.
  if (index < 0)
    return replacePage('/pages/users/order_confirm/index', { is_address: 1, cartId, addressId, pinkId, couponId })
  chooseAddress(cartId, addressId)
  goBack(stack.length - 1 - index)
}
