import { expect, test, vi } from 'vitest'
import type { PaymentStart } from '@/api/orders'
import { requestPayment } from '@/platform/payment'
import { NO_RESULT, pay } from './pay'

vi.mock('@/platform/payment', async original => ({
  ...await original<object>(),
  getPaymentProviders: async () => ['wxpay'],
  requestPayment: vi.fn(),
}))
vi.mock('@/platform/network', () => ({ isOnline: async () => true }))

const answer = (paid: 0 | 1) => async () => ({ data: { order_id: 1, paid, pay_type: '' } as PaymentStart })
const lost = () => Promise.reject('请求失败')
const refused = () => Promise.reject({ status: 400, message: '订单已取消，请重新下单' })
const yes = async () => true
const no = async () => false

test.each([
  ['the balance pays at once', 'balance', answer(1), no, 'paid'],
  ['the answer was lost, the money is gone', 'balance', lost, yes, 'paid'],
  ['the answer was lost, and so is the line', 'balance', lost, lost, 'unknown'],
  ['the answer was lost before anything happened', 'balance', lost, no, { failed: '支付失败，请稍后重试' }],
  ['the server refuses, which is no change of mind', 'wechat', refused, no, { failed: '订单已取消，请重新下单' }],
  ['the provider isn\'t there', 'alipay', answer(0), no, { failed: '当前 App 未开通支付宝支付能力' }],
  ['the provider has the money', 'wechat', answer(0), yes, 'paid'],
])('%s', async (_, way, start, isPaid, end) => {
  expect(await pay(way, start, isPaid)).toEqual(end)
})

test('a provider that was left, or fails', async () => {
  vi.mocked(requestPayment).mockRejectedValueOnce({ errMsg: 'requestPayment:fail cancel' })
  expect(await pay('wechat', answer(0), no)).toBe('cancelled')
  vi.mocked(requestPayment).mockRejectedValueOnce({ errMsg: 'requestPayment:fail cancel' })
  expect(await pay('wechat', answer(0), yes)).toBe('paid')
  vi.mocked(requestPayment).mockRejectedValueOnce({ errMsg: '系统繁忙' })
  expect(await pay('wechat', answer(0), no)).toEqual({ failed: '系统繁忙' })
  vi.mocked(requestPayment).mockRejectedValueOnce({ errMsg: '系统繁忙' })
  expect(await pay('wechat', answer(0), lost)).toEqual({ failed: NO_RESULT })
})
