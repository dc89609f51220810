import { beforeEach, expect, test, vi } from 'vitest'
import { createMembershipOrderApi, getMembershipCenterApi, getMembershipOrderDetailApi } from '@/api/membership'
import { clearPersonalStore } from '@/session/userStorage'
import { membershipPayment, readConfig } from './payment'

vi.mock('@/api/membership')
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/platform/payment', async original => ({ ...await original<object>(), getPaymentProviders: async () => ['wxpay'], requestPayment: async () => {} }))
vi.useFakeTimers()
beforeEach(clearPersonalStore)

const config = { timestamp: '1', noncestr: 'n', prepayid: 'p', sign: 's' }
const order = { id: 5, status: 'pending' } as const

const center = (expires_at?: string) => ({ status: 200, data: { status: expires_at ? 'active' : 'free', primary: { subject_type: 'personal', plan: { edition: 'pro' }, expires_at } } }) as never

test.each<[string, string, string | undefined, unknown]>([
  ['the membership is there', 'paid', 'July', 'paid'],
  ['it has changed for another reason', 'pending', 'July', { unknown: '支付结果确认中，请稍后再试' }],
  ['it comes later', 'paid', undefined, { unknown: '支付已完成，会员状态同步中' }],
  ['the money comes later', 'pending', 'June', { unknown: '支付结果确认中，请稍后再试' }],
  ['the order is closed', 'closed', 'June', { failed: '订单已关闭，请重新下单' }],
])('after a payment %s', async (_, status, now, end) => {
  vi.mocked(createMembershipOrderApi).mockResolvedValue({ data: { order, type: 'weixin', config } } as never)
  vi.mocked(getMembershipOrderDetailApi).mockResolvedValue({ data: { id: 5, status } } as never)
  vi.mocked(getMembershipCenterApi).mockResolvedValue(center(now))
  const bought = membershipPayment.pay('12', 'wechat')
  await vi.runAllTimersAsync()
  expect(await bought).toEqual(end)
})

test('WeChat isn\'t asked with half of what it needs', () => {
  expect(readConfig({ order, type: '', config })).toEqual(config)
  expect(() => readConfig({ order, type: 'weixin', config: { ...config, sign: '' } })).toThrow('微信支付参数不完整')
  expect(() => readConfig({ order, type: 'alipay', config })).toThrow('当前订单不是微信支付订单')
})
