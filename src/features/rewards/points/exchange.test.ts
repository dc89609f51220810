import { expect, test } from 'vitest'
import type { PointsOrderPreview } from '@/api/points'
import { readChoice, getExchangeError, writeChoice } from './exchange'
import { cashText } from './price'

test.each([
  [0, '', '+0元'],
  ['0.00', '', '+0元'],
  ['12.50', '+12.5元', '+12.5元'],
  ['3.00', '+3元', '+3元'],
  [49.55, '+49.55元', '+49.55元'],
])('%j beside the points reads %j, and %j where also nothing is said', (price, text, whole) => {
  expect(cashText(price)).toBe(text)
  expect(cashText(price, true)).toBe(whole)
})

test('what is exchanged travels in the address', () => {
  const choice = { product_id: 301, cart_num: 2, unique: 'a-1_b' }
  expect(readChoice(writeChoice(choice))).toEqual(choice)
  expect(readChoice('12').unique).toBe('')
})

const preview = (more: Partial<PointsOrderPreview> = {}, undelivered = false) =>
  ({ true_integral: 500, order_total_integral: 500, order_pay_price: '0.00', cartInfo: [{ list: [{ undelivered }] }], ...more }) as PointsOrderPreview
const cash = { order_pay_price: '99.00' }

test.each([
  ['请选择收货地址', preview({ true_integral: 0 }, true), false, ''],
  ['此商品不支持该区域配送', preview({ true_integral: 0 }, true), true, ''],
  ['积分不足，无法兑换', preview({ true_integral: 499, ...cash }), true, ''],
  ['此设备没有可用的支付方式，请在其他设备上付款', preview(cash), true, ''],
  ['', preview(cash), true, 'balance'],
  ['', preview(), true, ''],
])('an exchange is held up by: %s', (why, shown, hasReceiver, way) =>
  expect(getExchangeError({ preview: shown, hasReceiver, way })).toBe(why))
