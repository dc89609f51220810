import type { Id } from '@/api/parameters'
import { userStorage } from '@/session/userStorage'

/**
 * Passes the chosen address from the address book to the checkout page below it. Stored, because after a reload the
 * checkout page doesn't exist until the user returns to it.
 */
const chosen = userStorage('checkout_address')

export const chooseAddress = (cartId: string, addressId: Id) => chosen.set({ cartId, addressId })

/** Returns the address that was chosen for this checkout, once. */
export function takeChosenAddress(cartId: string) {
  const choice = chosen.getRecord<{ cartId: string, addressId: Id }>()
  if (choice?.cartId !== cartId) return undefined
  chosen.remove()
  return choice.addressId
}
