import { reactive, ref, shallowRef } from 'vue'
import type { UserAddress } from '@/api/addresses'
import { getOrderConfirm } from '@/api/orders'
import type { OrderConfirmResponse } from '@/api/orders'
import type { Id } from '@/api/parameters'
import { findAddress } from '@/domain/orders/findAddress'
import { showLoading, toast } from '@/platform/feedback'
import { OFFLINE, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useClosePage } from '@/screen/useClosePage'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { chosenCoupons } from './coupons'
import type { CouponChoice } from './coupons'

interface Choice {
  address?: UserAddress
  /** Ids of the shops where the goods are picked up. */
  takes: number[]
  coupons: CouponChoice
  usesPoints: boolean
}

/**
 * Price of the order with all choices. Each change loads a new preview and applies only after the response, so that the
 * shown data are always consistent.
 */
export function usePreview(cartId: string) {
  const data = shallowRef<OrderConfirmResponse>()
  const choice = shallowRef<Choice>({ takes: [], coupons: {}, usesPoints: false })
  const problem = shallowRef<Problem>()
  const loading = ref(false)
  const guard = useStaleGuard()
  const closePage = useClosePage()
  /** The requested address, until a preview has loaded with it. */
  let asked: Id | undefined

  async function change(change: Partial<Choice> | (() => Promise<Partial<Choice>>)) {
    const wanted = guard.start()
    const uncover = data.value && showLoading('')
    loading.value = true
    try {
      const next = { ...choice.value, ...typeof change === 'function' ? await change() : change }
      const { data: preview } = await getOrderConfirm({
        cart_id: cartId.split(','),
        address_id: next.address?.address_id,
        takes: next.takes,
        use_coupon: next.coupons,
        use_integral: next.usesPoints,
      })
      if (!wanted()) return
      asked = undefined
      data.value = preview
      choice.value = {
        address: next.address,
        takes: preview.order.filter(({ order }) => order.isTake === 1).map(({ mer_id }) => mer_id),
        coupons: chosenCoupons(preview),
        usesPoints: preview.useIntegral,
      }
      problem.value = undefined
    } catch (error) {
      const why = await toProblem(error)
      if (!wanted()) return
      // Keeps typed data. Without any preview, the page closes.
      if (!data.value && (why.kind !== 'error' || typeof error === 'string')) problem.value = why
      else {
        toast(why.text || OFFLINE)
        if (!data.value) closePage()
      }
    } finally {
      uncover?.()
      if (wanted()) loading.value = false
    }
  }

  return reactive({
    data,
    choice,
    problem,
    loading,
    change,
    /** Reloads the address, too, because it may have changed or been deleted. */
    load(addressId?: Id) {
      asked = addressId ?? asked
      return change(async () => ({ address: await findAddress(asked ?? choice.value.address?.address_id) }))
    },
  })
}
