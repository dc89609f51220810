import type { Id } from '@/api/parameters'
import { personal } from '@/session/personalStore'

/** From the address book to the checkout below it, which after a reload isn't there before somebody comes back to it. */
const chosen = personal('checkout_address')

export const chooseAddress = (cartId: string, addressId: Id) => chosen.set({ cartId, addressId })

/** Answers what was chosen for these lines since it was asked last. */
export function takeChosenAddress(cartId: string) {
  const choice = chosen.getRecord<{ cartId: string, addressId: Id }>()
  if (choice?.cartId !== cartId) return undefined
  chosen.remove()
  return choice.addressId
}
