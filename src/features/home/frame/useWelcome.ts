import { onScopeDispose, ref, shallowRef } from 'vue'
import { getNewPeopleCouponLst } from '@/api/coupons'
import type { NewPersonCoupon } from '@/api/coupons'
import { storage } from '@/platform/storage'
import { useStaleGuard } from '@/screen/useStaleGuard'

const SHOWN = 'show_coupon'
const IS_NEW = 'is_new_user'

/** Coupons for new users, shown once on each phone. */
export function useWelcome() {
  const open = ref(false)
  const coupons = shallowRef<readonly NewPersonCoupon[]>([])
  const guard = useStaleGuard()
  let timer: ReturnType<typeof setTimeout> | undefined

  async function load() {
    if (open.value || storage.get(SHOWN) || !storage.get(IS_NEW)) return
    const isWanted = guard.start()
    try {
      const { data } = await getNewPeopleCouponLst()
      if (!isWanted()) return
      coupons.value = data
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (storage.get(SHOWN)) return // the other tab has shown them
        open.value = coupons.value.length > 0
        storage.set(SHOWN, '1')
      }, 1500)
    } catch (error) {
      console.info('[home] no coupons for somebody new', error)
    }
  }

  onScopeDispose(() => clearTimeout(timer))
  return { open, coupons, load }
}
