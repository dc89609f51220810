import { onScopeDispose, ref, shallowRef } from 'vue'
import { getNewPeopleCouponLst } from '@/api/coupons'
import type { NewUserCoupon } from '@/api/coupons'
import { storage } from '@/platform/storage'
import { useStaleGuard } from '@/screen/useStaleGuard'

const SHOWN_KEY = 'show_coupon'
const IS_NEW_USER_KEY = 'is_new_user'
const SHOW_DELAY = 1500

/** Coupons for new users, shown once on each phone. */
export function useWelcomeCoupons() {
  const open = ref(false)
  const coupons = shallowRef<readonly NewUserCoupon[]>([])
  const guard = useStaleGuard()
  let timer: ReturnType<typeof setTimeout> | undefined

  async function load() {
    if (open.value || storage.get(SHOWN_KEY) || !storage.get(IS_NEW_USER_KEY)) return
    const isCurrent = guard.start()
    try {
      const { data } = await getNewPeopleCouponLst()
      if (!isCurrent()) return
      coupons.value = data
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (storage.get(SHOWN_KEY)) return // the other of the tabs 首页 and 商城 has shown them meanwhile
        open.value = coupons.value.length > 0
        storage.set(SHOWN_KEY, '1') // also if there are none, so that they aren't requested again
      }, SHOW_DELAY)
    } catch (error) {
      console.info('[home] failed to load the coupons for new users', error)
    }
  }

  onScopeDispose(() => clearTimeout(timer))
  return { open, coupons, load }
}
