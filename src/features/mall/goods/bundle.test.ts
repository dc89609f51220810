import { expect, test } from 'vitest'
import type { DiscountBundle, GoodsSku } from '@/api/goods'
import { selectAllProducts, isRequired, isBundleSoldOut, getBundleTotal } from './bundle'

/** `ot_price` is the price outside of the bundle. */
const sku = (price: string, ot_price: string, stock = 3): GoodsSku => ({
  unique: price,
  values: [],
  price,
  ot_price,
  stock,
  image: '',
})
const product = (product_id: number, ...skus: GoodsSku[]) => ({
  product_id,
  skus,
  image: '',
  store_name: '',
  product: skus[0]!,
  attributes: [],
})
const bundle: DiscountBundle = {
  discount_id: 1,
  title: '',
  total_price: '',
  is_time: 0,
  stop_time: 0,
  type: 1, // the first product is mandatory
  is_limit: 1, // only `limit_num` bundles are left
  limit_num: 0,
  discountsProduct: [product(1, sku('199.80', '299.90', 0), sku('209.80', '309.90')), product(2, sku('0.10', '0.30'))],
}

test("a bundle's total contains only the selected products, in cents", () => {
  const choices = selectAllProducts(bundle)
  expect(choices[0]!.sku.price).toBe('209.80') // the first variant is sold out
  expect(getBundleTotal(choices)).toEqual({ count: 2, price: 20990, saved: 10030 })
  choices[1]!.checked = false
  expect(getBundleTotal(choices)).toEqual({ count: 1, price: 20980, saved: 10010 })
})

test.each<[Partial<DiscountBundle>, number, boolean]>([
  [{ type: 1 }, 0, true],
  [{ type: 1 }, 1, false],
  [{ type: 0 }, 0, false],
])('in a bundle with %o, the product at index %i is required: %s', (fields, index, expected) =>
  expect(isRequired({ ...bundle, ...fields }, index)).toBe(expected),
)

test.each<[Partial<DiscountBundle>, boolean]>([
  [{ is_limit: 1, limit_num: 0 }, true],
  [{ is_limit: 1, limit_num: 1 }, false],
  [{ is_limit: 0, limit_num: 0 }, false],
])('a bundle with %o is sold out: %s', (fields, expected) =>
  expect(isBundleSoldOut({ ...bundle, ...fields })).toBe(expected),
)
