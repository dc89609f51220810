import { userStorage } from '@/session/userStorage'
import type { CouponChoice } from './coupons'

const storedChoice = userStorage('checkout_choice')

interface CheckoutChoice {
  /** Ids of the shops where the goods are picked up. */
  pickupShopIds?: number[]
  coupons?: CouponChoice
  usesPoints?: boolean
  paymentMethod?: string
}

/**
 * What the user has chosen in the open checkout, so that it survives a restart. Removed when they leave the checkout.
 */
export const checkoutChoice = {
  get(cartId: string): CheckoutChoice {
    const stored = storedChoice.getRecord<{ cartId: string; choice: CheckoutChoice }>()
    return stored?.cartId === cartId ? stored.choice : {}
  },
  update: (cartId: string, change: CheckoutChoice) =>
    storedChoice.set({ cartId, choice: { ...checkoutChoice.get(cartId), ...change } }),
  clear: () => storedChoice.remove(),
}
