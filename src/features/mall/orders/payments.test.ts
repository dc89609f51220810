// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { getPayResult, groupOrderDetail, payOrder } from '@/api/orders'
import type { GroupOrder, PayResult } from '@/api/orders'
import { orderPayment } from './payments'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/orders', () => ({ getPayResult: vi.fn(), groupOrderDetail: vi.fn(), payOrder: vi.fn() }))

test('on a slow line, an order can be paid again after the first request was lost', async () => {
  vi.useFakeTimers()
  const replySlowly = <Data>(data: Partial<Data>) =>
    new Promise<{ status: number; data: Data }>(resolve => setTimeout(resolve, 3000, { status: 200, data }))
  vi.mocked(getPayResult).mockImplementation(() => replySlowly<PayResult>({ paid: 0 }))
  vi.mocked(groupOrderDetail).mockImplementation(() => replySlowly<GroupOrder>({ paid: 0 }))
  vi.mocked(payOrder)
    .mockRejectedValueOnce('请求失败')
    .mockResolvedValue({ status: 200, data: { order_id: 911, paid: 1, pay_type: 'balance' } })
  const pay = async () => {
    const result = orderPayment.pay(911, 'balance')
    await vi.advanceTimersByTimeAsync(20_000)
    return result
  }
  await pay()
  expect(await pay()).toBe('paid')
})
