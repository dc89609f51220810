import { expect, test } from 'vitest'
import type { CartLine } from '@/api/cart'
import { getQuantityRangeOfLine, getCartSummary } from './cart'

/** `numSub` and `numAdd` forbid to decrease and to increase the quantity. */
const line = (
  cart_id: number,
  cart_num: number,
  price: string,
  limits: { stock?: number; minCount?: number; maxCount?: number; numSub?: boolean; numAdd?: boolean } = {},
): CartLine => ({
  cart_id,
  product_id: cart_id,
  cart_num,
  numSub: limits.numSub ?? false,
  numAdd: limits.numAdd ?? false,
  product: {
    product_id: cart_id,
    product_type: 0,
    activity_id: 0,
    image: '',
    store_name: '',
    once_min_count: limits.minCount ?? 0,
    once_max_count: limits.maxCount ?? 0,
  },
  productAttr: { unique: '', image: '', sku: '', price, stock: limits.stock ?? 100, show_svip_price: false },
})

const group = (...list: CartLine[]) => ({ mer_id: 1, mer_name: '', hasCoupon: 0, list })

test('counts all lines; the total contains only the selected ones with their newest quantities, to the cent', () => {
  const groups = [group(line(1, 2, '19800'), line(2, 8, '0.1')), group(line(3, 1, '0.2'))]
  const getCount = ({ cart_id, cart_num }: CartLine) => (cart_id === 2 ? 3 : cart_num)
  expect(getCartSummary(groups, new Set([2, 3, 99 /* was removed */]), getCount)).toMatchObject({
    lineCount: 3,
    isAllSelected: false,
    cents: 50,
  })
  expect(getCartSummary(groups, new Set([1, 2, 3]), getCount)).toMatchObject({ isAllSelected: true, cents: 3_960_050 })
  expect(getCartSummary([], new Set(), getCount)).toMatchObject({ lineCount: 0, isAllSelected: false, cents: 0 })
})

test.each([
  ['both limits', line(1, 8, '1', { minCount: 8, maxCount: 96 }), { min: 8, max: 96 }],
  ['the stock is the limit', line(1, 8, '1', { minCount: 8, maxCount: 96, stock: 20 }), { min: 8, max: 20 }],
  ["one limit alone doesn't count", line(1, 3, '1', { maxCount: 2 }), { min: 1, max: 100 }],
  ['the server forbids any change', line(1, 3, '1', { numSub: true, numAdd: true }), { min: 3, max: 3 }],
])('allowed quantities: %s', (_, cartLine, range) => expect(getQuantityRangeOfLine(cartLine)).toEqual(range))
