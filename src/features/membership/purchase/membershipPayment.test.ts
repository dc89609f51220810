import { beforeEach, expect, test, vi } from 'vitest'
import { createMembershipOrderApi, getMembershipCenterApi, getMembershipOrderDetailApi } from '@/api/membership'
import { clearStoredData } from '@/session/userStorage'
import { membershipPayment, readConfig } from './membershipPayment'

vi.mock('@/api/membership')
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/platform/payment', async original => ({ ...await original<object>(), getPaymentProviders: async () => ['wxpay'], requestPayment: async () => {} }))
vi.useFakeTimers()
beforeEach(clearStoredData)

const config = { timestamp: '1', noncestr: 'n', prepayid: 'p', sign: 's' }
const order = { id: 5, status: 'pending' } as const

/** A reply with a membership until this date, or without one. */
const createCenterReply = (expires_at?: string) => ({ status: 200, data: { status: expires_at ? 'active' : 'free', primary: { subject_type: 'personal', plan: { edition: 'pro' }, expires_at } } }) as never

test.each<[string, string, string | undefined, unknown]>([
  ['the membership is active', 'paid', 'July', 'paid'],
  ['the membership is active, but the order is unpaid', 'pending', 'July', { unknown: '支付结果确认中，请稍后再试' }],
  ['the membership isn\'t active yet', 'paid', undefined, { unknown: '支付已完成，会员状态同步中' }],
  ['the order is unpaid', 'pending', 'June', { unknown: '支付结果确认中，请稍后再试' }],
  ['the order is closed', 'closed', 'June', { failed: '订单已关闭，请重新下单' }],
])('reports the result when %s', async (_, status, expiryDate, end) => {
  vi.mocked(createMembershipOrderApi).mockResolvedValue({ data: { order, type: 'weixin', config } } as never)
  vi.mocked(getMembershipOrderDetailApi).mockResolvedValue({ data: { id: 5, status } } as never)
  vi.mocked(getMembershipCenterApi).mockResolvedValue(createCenterReply(expiryDate))
  const payment = membershipPayment.pay('12', 'wechat')
  await vi.runAllTimersAsync()
  expect(await payment).toEqual(end)
})

test('throws for incomplete parameters of WeChat Pay', () => {
  expect(readConfig({ order, type: '', config })).toEqual(config)
  expect(() => readConfig({ order, type: 'weixin', config: { ...config, sign: '' } })).toThrow('微信支付参数不完整')
  expect(() => readConfig({ order, type: 'alipay', config })).toThrow('当前订单不是微信支付订单')
})
