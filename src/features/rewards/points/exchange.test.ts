import { expect, test } from 'vitest'
import type { PointsOrderPreview } from '@/api/points'
import { parseChoice, getExchangeError, serializeChoice } from './exchange'
import { formatCashPart } from './price'

test.each([
  [0, '', '+0元'],
  ['0.00', '', '+0元'],
  ['12.50', '+12.5元', '+12.5元'],
  ['3.00', '+3元', '+3元'],
  [49.55, '+49.55元', '+49.55元'],
])('formats the money part %j as %j, and as %j with `showZero`', (price, text, textWithZero) => {
  expect(formatCashPart(price)).toBe(text)
  expect(formatCashPart(price, true)).toBe(textWithZero)
})

test('converts a choice to a text and back', () => {
  const choice = { product_id: 301, cart_num: 2, unique: 'a-1_b' }
  expect(parseChoice(serializeChoice(choice))).toEqual(choice)
  expect(parseChoice('12').unique).toBe('')
})

const createPreview = (fields: Partial<PointsOrderPreview> = {}, undelivered = false) =>
  ({ true_integral: 500, order_total_integral: 500, order_pay_price: '0.00', cartInfo: [{ list: [{ undelivered }] }], ...fields }) as PointsOrderPreview
const withCash = { order_pay_price: '99.00' }

test.each([
  ['请选择收货地址', createPreview({ true_integral: 0 }, true), false, ''],
  ['此商品不支持该区域配送', createPreview({ true_integral: 0 }, true), true, ''],
  ['积分不足，无法兑换', createPreview({ true_integral: 499, ...withCash }), true, ''],
  ['此设备没有可用的支付方式，请在其他设备上付款', createPreview(withCash), true, ''],
  ['', createPreview(withCash), true, 'balance'],
  ['', createPreview(), true, ''],
])('finds the reason against an order: %s', (error, preview, hasReceiver, paymentMethod) =>
  expect(getExchangeError({ preview, hasReceiver, paymentMethod })).toBe(error))
