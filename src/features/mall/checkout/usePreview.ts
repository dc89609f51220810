import { reactive, ref, shallowRef } from 'vue'
import type { UserAddress } from '@/api/addresses'
import { getOrderConfirm } from '@/api/orders'
import type { OrderConfirmResponse } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { findAddress } from '@/domain/orders/findAddress'
import { showLoading, toast } from '@/platform/feedback'
import { delay } from '@/platform/userSwitch'
import { OFFLINE_TEXT, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isRefusal } from '@/session/errors'
import { checkoutChoice } from './checkoutChoice'
import { getSelectedCoupons } from './coupons'
import type { CouponChoice } from './coupons'

interface Choice {
  address?: UserAddress
  /** Ids of the shops where the goods are picked up. */
  pickupShopIds: number[]
  coupons: CouponChoice
  usesPoints: boolean
}

const NO_CHOICE: Choice = { pickupShopIds: [], coupons: {}, usesPoints: false }

/** Milliseconds in which the changed price can't be ordered yet: a finger may already be on its way. */
const CHANGED_PRICE_DELAY = 500

/**
 * Price of the order with the user's choices. A changed choice applies only after the server has replied with the new
 * price, so that the page is always consistent.
 */
export function usePreview(cartId: string) {
  const data = shallowRef<OrderConfirmResponse>()
  const { paymentMethod: _, ...storedChoice } = checkoutChoice.get(cartId)
  const choice = shallowRef<Choice>({ ...NO_CHOICE, ...storedChoice })
  /** Why the last request has failed. */
  const problem = shallowRef<Problem>()
  const loading = ref(false)
  /** The total before it changed without a choice of the user. */
  const formerPrice = ref<string>()
  const guard = useStaleGuard()
  /** The address has to be read again, because it may have changed or been deleted. Stays until a preview has loaded with it. */
  let isAddressStale = true
  let requestedAddressId: Id | undefined
  /** The user's choices without a reply yet. A reload meanwhile sends them, too. */
  let pendingChange: Partial<Choice> | undefined

  /** `change` is the user's choice. While they wait for one, the page is covered, and a failure is shown. */
  async function request(change?: Partial<Choice>) {
    const isCurrent = guard.start()
    const requestedChange = pendingChange = change ? { ...pendingChange, ...change } : pendingChange
    const hideLoading = data.value && requestedChange ? showLoading('') : undefined // before the first preview, the page shows a skeleton
    loading.value = true
    try {
      const newChoice = { ...choice.value, ...requestedChange }
      if (isAddressStale && !requestedChange?.address) newChoice.address = await findAddress(requestedAddressId ?? choice.value.address?.address_id)
      const { data: preview } = await getOrderConfirm({
        cart_id: cartId.split(','),
        address_id: newChoice.address?.address_id,
        takes: newChoice.pickupShopIds,
        use_coupon: newChoice.coupons,
        use_integral: newChoice.usesPoints,
      })
      if (!isCurrent()) return
      pendingChange = undefined
      const shownPrice = data.value?.order_price
      const hasPriceChanged = !requestedChange && shownPrice !== undefined && shownPrice !== preview.order_price
      if (hasPriceChanged) formerPrice.value = shownPrice
      else if (requestedChange) formerPrice.value = undefined
      isAddressStale = false
      requestedAddressId = undefined
      data.value = preview
      const acceptedChoice = {
        pickupShopIds: preview.order.filter(({ order }) => order.isTake === 1).map(({ mer_id }) => mer_id),
        coupons: getSelectedCoupons(preview),
        usesPoints: preview.useIntegral,
      }
      choice.value = { address: newChoice.address, ...acceptedChoice }
      if (requestedChange) checkoutChoice.update(cartId, acceptedChoice)
      problem.value = undefined
      if (hasPriceChanged) await delay(CHANGED_PRICE_DELAY)
    } catch (error) {
      const newProblem = await toProblem(error)
      if (!isCurrent()) return
      const hasRestoredChoice = !data.value && choice.value.coupons !== NO_CHOICE.coupons
      if (hasRestoredChoice && isRefusal(error)) { // such as a coupon that was used meanwhile
        choice.value = NO_CHOICE
        return await request(change)
      }
      pendingChange = undefined
      // With a preview, the page stays as it is: after a lost reply, the user can open the order from here. Without one, it shows the problem.
      problem.value = newProblem
      if (data.value && requestedChange) toast(newProblem.text || OFFLINE_TEXT)
    } finally {
      hideLoading?.()
      if (isCurrent()) loading.value = false
    }
  }

  return reactive({
    data,
    choice,
    problem,
    loading,
    formerPrice,
    updateChoice: (change: Partial<Choice>) => request(change),
    /** With an address, the user has chosen it on another page. */
    load(addressId?: Id) {
      isAddressStale = true
      requestedAddressId = addressId ?? requestedAddressId
      return request(addressId === undefined ? undefined : { address: undefined /* it is read first */ })
    },
  })
}
