// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getOrderConfirm } from '@/api/orders'
import { findAddress } from '@/domain/orders/findAddress'
import { showLoading, toast } from '@/platform/feedback'
import { RequestError } from '@/session/errors'
import { checkoutChoice } from './checkoutChoice'
import { usePreview } from './usePreview'

vi.mock('@/api/orders')
vi.mock('@/domain/orders/findAddress')
vi.mock('@/platform/feedback')

type Reply = Awaited<ReturnType<typeof getOrderConfirm>>
const createReply = (order_price: string, useIntegral = false) =>
  ({ data: { order: [], platformCoupon: [], order_price, useIntegral } }) as unknown as Reply
const use = () => effectScope().run(() => usePreview('12'))!
const lastRequest = () => vi.mocked(getOrderConfirm).mock.lastCall![0]

beforeEach(() => {
  vi.clearAllMocks()
  checkoutChoice.clear()
  vi.mocked(findAddress).mockImplementation(async id => ({ address_id: id ?? 1 }) as never)
})
afterEach(() => {
  vi.useRealTimers()
})

test("a reload doesn't drop a choice whose reply is still under way", async () => {
  const replies: (() => void)[] = []
  vi.mocked(getOrderConfirm).mockImplementation(
    ({ use_integral }) =>
      new Promise(resolve => {
        replies.push(() => resolve(createReply(use_integral ? '9.00' : '10.00', use_integral)))
      }),
  )
  const preview = use()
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

test("a price that changes by itself is marked, and can't be ordered at once", async () => {
  vi.useFakeTimers()
  const preview = use()
  vi.mocked(getOrderConfirm).mockResolvedValueOnce(createReply('10.00'))
  await preview.load()
  vi.mocked(getOrderConfirm).mockResolvedValue(createReply('12.00'))
  const reloaded = preview.load()
  await vi.advanceTimersByTimeAsync(400)
  expect(preview).toMatchObject({ data: { order_price: '12.00' }, formerPrice: '10.00', loading: true })
  await vi.advanceTimersByTimeAsync(200)
  await reloaded
  expect(preview.loading).toBe(false)
  await preview.load()
  expect(preview.formerPrice).toBe('10.00')
  await preview.updateChoice({ usesPoints: false })
  expect(preview.formerPrice).toBeUndefined()
})

test('a choice that the server refuses is dropped with a message, and the page stays as it was', async () => {
  const preview = use()
  vi.mocked(getOrderConfirm).mockResolvedValue(createReply('10.00'))
  await preview.load()
  expect(showLoading).not.toHaveBeenCalled()
  const hideLoading = vi.fn()
  vi.mocked(showLoading).mockReturnValue(hideLoading)
  vi.mocked(getOrderConfirm).mockRejectedValueOnce(new RequestError('积分不足', { status: 400 }))
  await preview.updateChoice({ usesPoints: true })
  expect(hideLoading).toHaveBeenCalledOnce()
  expect(toast).toHaveBeenCalledWith('积分不足')
  expect(preview).toMatchObject({ data: { order_price: '10.00' }, choice: { usesPoints: false }, loading: false })
  await preview.load()
  expect(lastRequest()).toMatchObject({ use_integral: false })
  expect(preview.problem).toBeUndefined()
})

test('choices from before a restart are restored, unless the server refuses them', async () => {
  checkoutChoice.update('12', { pickupShopIds: [], coupons: { 3: [31] }, usesPoints: true })
  vi.mocked(getOrderConfirm).mockRejectedValue(new RequestError('优惠券已使用', { status: 400 }))
  const preview = use()
  await preview.load(5)
  expect(vi.mocked(getOrderConfirm).mock.calls).toMatchObject([
    [{ use_coupon: { 3: [31] }, use_integral: true, address_id: 5 }],
    [{ use_coupon: {}, use_integral: false, address_id: 5 }],
  ])
  expect(preview.problem).toMatchObject({ text: '优惠券已使用' })
  expect(toast).not.toHaveBeenCalled()
})

test('reads the address again with each load, and keeps the one that the user has chosen', async () => {
  vi.mocked(getOrderConfirm).mockResolvedValue(createReply('10.00'))
  const preview = use()
  await preview.load()
  await preview.updateChoice({ usesPoints: true })
  expect(findAddress).toHaveBeenCalledOnce()
  vi.mocked(findAddress).mockRejectedValueOnce(new RequestError('', { status: 502 }))
  await preview.load(5)
  await preview.load() // repeats the failed one
  expect(lastRequest()).toMatchObject({ address_id: 5 })
  await preview.updateChoice({ address: { address_id: 6 } as never })
  await preview.load()
  expect(vi.mocked(findAddress).mock.calls).toEqual([[undefined], [5], [5], [6]])
})
