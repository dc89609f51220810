import type { Id } from '@/api/parameters'
import { chooseAddress } from '@/domain/orders/chosenAddress'
import { goBack, pages, replacePage } from '@/platform/pages'

/** The keys of an order in hand, as the address pages carry them along. */
export interface OrderKeys {
  cartId?: string
  pinkId?: string
  couponId?: string
}

/** What is paid with money, and what with points. */
const checkouts = ['/pages/users/order_confirm/index', '/pages/points_mall/integral_order']

/** Goes on with the checkout: the one that waits below, with all that was typed there, or a new one in the place of this page. */
export function returnToCheckout({ cartId = '', pinkId = '0', couponId = '0' }: OrderKeys, addressId: Id) {
  const stack = pages.value
  const place = stack.findLastIndex(({ path, query }) => checkouts.includes(path) && query.cartId === cartId)
  if (place < 0) return replacePage('/pages/users/order_confirm/index', { is_address: 1, cartId, addressId, pinkId, couponId })
  chooseAddress(cartId, addressId)
  goBack(stack.length - 1 - place)
}
