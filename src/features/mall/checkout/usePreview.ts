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
  /** Choices from before a restart that no preview has confirmed yet. */
  let hasRestoredChoice = storedChoice.coupons !== undefined
  /**
   * The address has to be read again, because it may have changed or been deleted. Stays until a preview has loaded
   * with it.
   */
  let isAddressStale = true
  let requestedAddressId: Id | undefined
  /** The user's choices without a reply yet. A reload meanwhile sends them, too. */
  let pendingChange: Partial<Choice> | undefined

  /** `change` is the user's choice. While they wait for one, the page is covered, and a failure is shown. */
  async function request(change?: Partial<Choice>) {
    const isCurrent = guard.start()
    if (change) pendingChange = { ...pendingChange, ...change }
    // Before the first preview, the page shows a skeleton.
    const hideLoading = data.value && pendingChange ? showLoading('') : undefined
    loading.value = true
    try {
      const reply = await fetchPreview()
      if (isCurrent()) await showPreview(reply)
    } catch (error) {
      const newProblem = await toProblem(error)
      if (!isCurrent()) return
      if (hasRestoredChoice && isRefusal(error)) {
        // such as a coupon that was used meanwhile
        hasRestoredChoice = false
        choice.value = NO_CHOICE
        return await request()
      }
      showProblem(newProblem)
    } finally {
      hideLoading?.()
      if (isCurrent()) loading.value = false
    }
  }

  async function fetchPreview() {
    const newChoice: Choice = { ...choice.value, ...pendingChange }
    if (isAddressStale && !pendingChange?.address) {
      newChoice.address = await findAddress(requestedAddressId ?? choice.value.address?.address_id)
    }
    const { data: preview } = await getOrderConfirm({
      cart_id: cartId.split(','),
      address_id: newChoice.address?.address_id,
      takes: newChoice.pickupShopIds,
      use_coupon: newChoice.coupons,
      use_integral: newChoice.usesPoints,
    })
    return { preview, address: newChoice.address }
  }

  /** Resolves when the shown price can be ordered. */
  async function showPreview({ preview, address }: Awaited<ReturnType<typeof fetchPreview>>) {
    const shownPrice = data.value?.order_price
    const isUsersChoice = pendingChange !== undefined
    const acceptedChoice = {
      pickupShopIds: preview.order.filter(({ order }) => order.isTake === 1).map(({ mer_id }) => mer_id),
      coupons: getSelectedCoupons(preview),
      usesPoints: preview.useIntegral,
    }
    data.value = preview
    choice.value = { address, ...acceptedChoice }
    problem.value = undefined
    pendingChange = undefined
    requestedAddressId = undefined
    isAddressStale = false
    hasRestoredChoice = false

    if (isUsersChoice) {
      checkoutChoice.update(cartId, acceptedChoice)
      formerPrice.value = undefined
    } else if (shownPrice !== undefined && shownPrice !== preview.order_price) {
      formerPrice.value = shownPrice
      await delay(CHANGED_PRICE_DELAY)
    }
  }

  /**
   * Without a preview, the page shows the problem. With one, it stays as it is: after a lost reply, the user can open
   * the order from here.
   */
  function showProblem(newProblem: Problem) {
    problem.value = newProblem
    if (data.value && pendingChange) toast(newProblem.text || OFFLINE_TEXT)
    pendingChange = undefined
  }

  return reactive({
    data,
    choice,
    problem,
    loading,
    formerPrice,
    updateChoice: (change: Partial<Choice>) => request(change),
    /** `addressId`: the user has chosen this address on another page. */
    load(addressId?: Id) {
      isAddressStale = true
      if (addressId === undefined) return request()
      requestedAddressId = addressId
      return request({ address: undefined }) // a choice of the user, although the address has to be read first
    },
  })
}
