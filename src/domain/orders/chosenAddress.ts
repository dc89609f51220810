import type { Id } from '@/api/parameters'
import { userStorage } from '@/session/userStorage'

/**
 * Passes the chosen address from the address book to the checkout page below it. Stored, because after a reload the
 * checkout page doesn't exist until the user returns to it.
 */
const storedChoice = userStorage('checkout_address')

export const chooseAddress = (cartId: string, addressId: Id) => storedChoice.set({ cartId, addressId })

/** Returns the address that was chosen for this checkout, once. */
export function takeChosenAddress(cartId: string) {
  const choice = storedChoice.getRecord<{ cartId: string; addressId: Id }>()
  if (choice?.cartId !== cartId) return undefined
  storedChoice.remove()
  return choice.addressId
}
