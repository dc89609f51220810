import { expect, test } from 'vitest'
import type { DiscountBundle, GoodsSku } from '@/api/goods'
import { chooseAll, isFixed, isSoldOut, sumUp } from './bundle'

const sku = (price: string, ot_price: string, stock = 3): GoodsSku => ({ unique: price, values: [], price, ot_price, stock, image: '' })
const product = (product_id: number, ...skus: GoodsSku[]) => ({ product_id, skus, image: '', store_name: '', product: skus[0]!, attributes: [] })
const bundle: DiscountBundle = {
  discount_id: 1,
  title: '',
  total_price: '',
  is_time: 0,
  stop_time: 0,
  type: 1,
  is_limit: 1,
  limit_num: 0,
  discountsProduct: [product(1, sku('199.80', '299.90', 0), sku('209.80', '309.90')), product(2, sku('0.10', '0.30'))],
}

test('a bundle is summed up in cents, without what was left out', () => {
  const all = chooseAll(bundle)
  expect(all[0]!.sku.price).toBe('209.80') // the first variant is sold out
  expect(sumUp(all)).toEqual({ count: 2, price: 20990, saved: 10030 })
  all[1]!.checked = false
  expect(sumUp(all)).toEqual({ count: 1, price: 20980, saved: 10010 })
})

test.each<[Partial<DiscountBundle>, number, boolean]>([
  [{ type: 1 }, 0, true],
  [{ type: 1 }, 1, false],
  [{ type: 0 }, 0, false],
])('of %o the product at place %i is fixed: %s', (more, place, fixed) => expect(isFixed({ ...bundle, ...more }, place)).toBe(fixed))

test.each<[Partial<DiscountBundle>, boolean]>([
  [{ is_limit: 1, limit_num: 0 }, true],
  [{ is_limit: 1, limit_num: 1 }, false],
  [{ is_limit: 0, limit_num: 0 }, false],
])('%o is sold out: %s', (more, gone) => expect(isSoldOut({ ...bundle, ...more })).toBe(gone))
