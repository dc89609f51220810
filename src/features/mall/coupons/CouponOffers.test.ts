// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { getCouponOffers, receiveCoupon } from '@/api/coupons'
import { pageKey } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import CouponOffers from './CouponOffers.vue'

vi.mock('@/api/coupons')

test('a coupon can be claimed unless is_use says otherwise; some servers leave out 0', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  useAppStore().LOGIN({ token: 'token' })
  const list = [0, undefined, 1, 2].map((is_use, id) => ({
    id,
    is_use,
    coupon_price: '5',
    use_min_price: '50',
    type: 0,
    title: `券${id}`,
    start_time: '',
    end_time: '',
  }))
  vi.mocked(getCouponOffers).mockResolvedValue({ data: { list, count: 4 } } as never)
  vi.mocked(receiveCoupon).mockRejectedValue(new Error('已领完')) // a refusal leaves the list as it is

  const root = document.createElement('div')
  const app = createApp(CouponOffers).use(pinia)
  app.provide(pageKey, { visible: ref(true), scroller: ref() } as never)
  app.mount(root)
  await vi.waitFor(() => expect(root.querySelectorAll('button')).toHaveLength(4))
  for (const button of root.querySelectorAll('button')) {
    button.click()
    await new Promise(resolve => {
      setTimeout(resolve)
    })
  }
  // The ids are the indexes in the list above.
  expect(vi.mocked(receiveCoupon).mock.calls).toEqual([[0], [1]])
})
