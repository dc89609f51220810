// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createMembershipOrderApi, getMembershipCenterApi, getMembershipOrderDetailApi } from '@/api/membership'
import { clearStoredData } from '@/session/userStorage'
import { membershipPayment, readConfig } from './membershipPayment'

vi.mock('@/api/membership')
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/platform/payment', async original => ({
  ...(await original<object>()),
  getPaymentProviders: async () => ['wxpay'],
  requestPayment: async () => {},
}))
vi.useFakeTimers()
beforeEach(clearStoredData)

const config = { timestamp: '1', noncestr: 'n', prepayid: 'p', sign: 's' }
const order = { id: 5, status: 'pending' } as const

const createCenterReply = (status: 'active' | 'free') =>
  ({ status: 200, data: { status, primary: { subject_type: 'personal', plan: { edition: 'pro' } } } }) as never

test.each<[string, string, 'active' | 'free', unknown]>([
  ['the order is paid and the membership is active', 'paid', 'active', 'paid'],
  ['the membership is active, but the order is unpaid', 'pending', 'active', { unknown: '支付结果确认中，请稍后再试' }],
  ["the membership isn't active yet", 'paid', 'free', { unknown: '支付已完成，会员状态同步中' }],
  ['the order is unpaid', 'pending', 'free', { unknown: '支付结果确认中，请稍后再试' }],
  ['the order is closed', 'closed', 'free', { failed: '订单已关闭，已付款项将原路退回', isImportant: true }],
])('reports the result when %s', async (_, orderStatus, membershipStatus, result) => {
  vi.mocked(createMembershipOrderApi).mockResolvedValue({ data: { order, type: 'weixin', config } } as never)
  vi.mocked(getMembershipOrderDetailApi).mockResolvedValue({ data: { id: 5, status: orderStatus } } as never)
  vi.mocked(getMembershipCenterApi).mockResolvedValue(createCenterReply(membershipStatus))
  const payment = membershipPayment.pay('12', 'wechat') // buys plan 12
  await vi.runAllTimersAsync()
  expect(await payment).toEqual(result)
})

test('throws for incomplete parameters of WeChat Pay, and for another payment method, but not for a missing one', () => {
  expect(readConfig({ order, type: '', config })).toEqual(config)
  expect(() => readConfig({ order, type: 'weixin', config: { ...config, sign: '' } })).toThrow('微信支付参数不完整')
  expect(() => readConfig({ order, type: 'alipay', config })).toThrow('当前订单不是微信支付订单')
})
