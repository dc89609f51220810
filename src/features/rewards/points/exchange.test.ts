/*
 * Covers the rules for exchanging points: how the money part is shown, how a choice survives as
 * text, and which reason against an order is reported.
 */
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

test('converts a choice to a text and back, and reads other texts without an error', () => {
  // The variant contains a hyphen on purpose. The text becomes `301-2-a-1_b`, and parsing splits
  // off just the two leading numbers, leaving `a-1_b` whole.
  const choice = { product_id: 301, cart_num: 2, unique: 'a-1_b' }
  expect(parseChoice(serializeChoice(choice))).toEqual(choice)
  // Text that doesn't match the pattern yields an empty variant, while both numbers become NaN.
  expect(parseChoice('12').unique).toBe('')
})

/**
 * The user has 500 points (`true_integral`), and the product costs 500. `undelivered`: the shop doesn't deliver to the
 * address.
 */
const createPreview = (fields: Partial<PointsOrderPreview> = {}, { undelivered = false } = {}) =>
  ({
    true_integral: 500,
    order_total_integral: 500,
    order_pay_price: '0.00',
    cartInfo: [{ list: [{ undelivered }] }],
    ...fields,
  }) as PointsOrderPreview
/**
 * A price above zero makes the payment method matter.
 */
const withCash = { order_pay_price: '99.00' }

// The first three cases have several problems at once, which fixes the order of the checks:
// address, delivery, points, then payment method. With 499 of 500 points and no payment method,
// the points are reported. The last case needs no method because 0.00 leaves nothing to pay.
test.each([
  {
    error: '请选择收货地址',
    preview: createPreview({ true_integral: 0 }, { undelivered: true }),
    hasReceiver: false,
    paymentMethod: '',
  },
  {
    error: '此商品不支持该区域配送',
    preview: createPreview({ true_integral: 0 }, { undelivered: true }),
    hasReceiver: true,
    paymentMethod: '',
  },
  {
    error: '积分不足，无法兑换',
    preview: createPreview({ true_integral: 499, ...withCash }),
    hasReceiver: true,
    paymentMethod: '',
  },
  {
    error: '此设备没有可用的支付方式，请在其他设备上付款',
    preview: createPreview(withCash),
    hasReceiver: true,
    paymentMethod: '',
  },
  { error: '', preview: createPreview(withCash), hasReceiver: true, paymentMethod: 'balance' },
  { error: '', preview: createPreview(), hasReceiver: true, paymentMethod: '' },
])('finds the reason against an order: $error', ({ error, ...exchange }) =>
  expect(getExchangeError(exchange)).toBe(error),
)
