import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getOrderConfirm } from '@/api/orders'
import { usePreview } from './usePreview'

vi.mock('@/api/orders')
vi.mock('@/domain/orders/findAddress', () => ({ findAddress: async () => undefined }))

test('a reload doesn\'t drop a choice whose reply is still under way', async () => {
  const replies: (() => void)[] = []
  vi.mocked(getOrderConfirm).mockImplementation(({ use_integral }) => new Promise((resolve) => {
    replies.push(() => resolve({ data: { order: [], platformCoupon: [], order_price: use_integral ? '9.00' : '10.00', useIntegral: use_integral } } as never))
  }))
  const preview = effectScope().run(() => usePreview('12'))!
  async function reply(count: number) {
    await vi.waitFor(() => expect(replies).toHaveLength(count))
    replies.splice(0).forEach(answer => answer())
  }
  const loaded = preview.load()
  await reply(1)
  await loaded

  const chosen = preview.updateChoice({ usesPoints: true })
  const reloaded = preview.load()
  await reply(2)
  await Promise.all([chosen, reloaded])
  expect(preview).toMatchObject({ data: { order_price: '9.00' }, choice: { usesPoints: true }, formerPrice: undefined })
})
