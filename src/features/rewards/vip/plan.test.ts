import { expect, test } from 'vitest'
import { formatDiscount } from './plan'

test.each([
  [299, 199, '直降100元'],
  [299.9, 199.8, '直降100.10元'],
  ['199.00', 199, '直降0元'],
])('the discount from %j to %j: %s', (cost_price, price, text) =>
  expect(formatDiscount({ svip_name: '', price, cost_price })).toBe(text),
)
