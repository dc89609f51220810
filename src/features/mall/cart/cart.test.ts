import { expect, test } from 'vitest'
import type { CartLine } from '@/api/cart'
import { lineRange, sumUpCart } from './cart'

const line = (cart_id: number, cart_num: number, price: string, more: { stock?: number, least?: number, most?: number, numSub?: boolean, numAdd?: boolean } = {}): CartLine => ({
  cart_id,
  product_id: cart_id,
  cart_num,
  numSub: more.numSub ?? false,
  numAdd: more.numAdd ?? false,
  product: { product_id: cart_id, product_type: 0, activity_id: 0, image: '', store_name: '', once_min_count: more.least ?? 0, once_max_count: more.most ?? 0 },
  productAttr: { unique: '', image: '', sku: '', price, stock: more.stock ?? 100, show_svip_price: false },
})

const group = (...list: CartLine[]) => ({ mer_id: 1, mer_name: '', hasCoupon: 0, list })

test('the sum follows the ticks and the newest numbers, to the cent', () => {
  const groups = [group(line(1, 2, '19800'), line(2, 8, '0.1')), group(line(3, 1, '0.2'))]
  const countOf = ({ cart_id, cart_num }: CartLine) => cart_id === 2 ? 3 : cart_num
  expect(sumUpCart(groups, new Set([2, 3, 99]), countOf)).toMatchObject({ lines: 3, all: false, cents: 50 })
  expect(sumUpCart(groups, new Set([1, 2, 3]), countOf)).toMatchObject({ all: true, cents: 3_960_050 })
  expect(sumUpCart([], new Set(), countOf)).toMatchObject({ lines: 0, all: false, cents: 0 })
})

test.each([
  ['both limits', line(1, 8, '1', { least: 8, most: 96 }), { min: 8, max: 96 }],
  ['the stock is the limit', line(1, 8, '1', { least: 8, most: 96, stock: 20 }), { min: 8, max: 20 }],
  ['one limit alone doesn\'t count', line(1, 3, '1', { most: 2 }), { min: 1, max: 100 }],
  ['the server allows no change', line(1, 3, '1', { numSub: true, numAdd: true }), { min: 3, max: 3 }],
])('how many: %s', (_, one, range) => expect(lineRange(one)).toEqual(range))
