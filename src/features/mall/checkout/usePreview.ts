import { reactive, ref, shallowRef } from 'vue'
import type { UserAddress } from '@/api/addresses'
import { getOrderConfirm } from '@/api/orders'
import type { OrderConfirmResponse } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { findAddress } from '@/domain/orders/findAddress'
import { showLoading, toast } from '@/platform/feedback'
import { OFFLINE_TEXT, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useClosePage } from '@/screen/useClosePage'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { getSelectedCoupons } from './coupons'
import type { CouponChoice } from './coupons'

interface Choice {
  address?: UserAddress
  /** Ids of the shops where the goods are picked up. */
  pickupShopIds: number[]
  coupons: CouponChoice
  usesPoints: boolean
}

/**
 * Price of the order with the user's choices. A changed choice applies only after the server has replied with the new
 * price, so that the page is always consistent.
 */
export function usePreview(cartId: string) {
  const data = shallowRef<OrderConfirmResponse>()
  const choice = shallowRef<Choice>({ pickupShopIds: [], coupons: {}, usesPoints: false })
  const problem = shallowRef<Problem>()
  const loading = ref(false)
  const guard = useStaleGuard()
  const closePage = useClosePage()
  /** The requested address, until a preview has loaded with it. */
  let requestedAddressId: Id | undefined

  async function updateChoice(change: Partial<Choice> | (() => Promise<Partial<Choice>>)) {
    const isCurrent = guard.start()
    const hideLoading = data.value && showLoading('') // before the first preview, the page shows a skeleton
    loading.value = true
    try {
      const changedFields = typeof change === 'function' ? await change() : change
      const newChoice = { ...choice.value, ...changedFields }
      const { data: preview } = await getOrderConfirm({
        cart_id: cartId.split(','),
        address_id: newChoice.address?.address_id,
        takes: newChoice.pickupShopIds,
        use_coupon: newChoice.coupons,
        use_integral: newChoice.usesPoints,
      })
      if (!isCurrent()) return
      requestedAddressId = undefined
      data.value = preview
      choice.value = {
        address: newChoice.address,
        pickupShopIds: preview.order.filter(({ order }) => order.isTake === 1).map(({ mer_id }) => mer_id),
        coupons: getSelectedCoupons(preview),
        usesPoints: preview.useIntegral,
      }
      problem.value = undefined
    } catch (error) {
      const newProblem = await toProblem(error)
      if (!isCurrent()) return
      // With a preview, the page stays as it is. Without one, it shows the problem, or closes if that is unexplained, such as
      // a 5xx reply.
      const gotNoReply = typeof error === 'string' // the request layer throws a text then
      const isUnexplained = newProblem.kind === 'error' && !gotNoReply
      if (!data.value && !isUnexplained) problem.value = newProblem
      else {
        toast(newProblem.text || OFFLINE_TEXT)
        if (!data.value) closePage()
      }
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
    updateChoice,
    /** Reloads the address, too, because it may have changed or been deleted. */
    load(addressId?: Id) {
      requestedAddressId = addressId ?? requestedAddressId
      return updateChoice(async () => ({ address: await findAddress(requestedAddressId ?? choice.value.address?.address_id) }))
    },
  })
}
