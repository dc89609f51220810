import { expect, test } from 'vitest'
import type { StoreDetail } from '@/api/stores'
import { formatStoreCount, getProductCount, formatScore, getStoreType } from './store'

const shop = (fields: Partial<StoreDetail>) => fields as StoreDetail

// Only whole 万 have no decimal.
test.each([
  [0, '0'],
  [9999, '9999'],
  [10000, '1万'],
  [15000, '1.5万'],
  [19999, '2.0万'],
  [20000, '2万'],
  [undefined, '0'],
])('formats a count of %s as %s', (count, text) => expect(formatStoreCount(count)).toBe(text))

test("reads a shop's product count, score and type, even if fields are missing", () => {
  // The second argument is the number of products in the loaded list. Until that has loaded, `sales` takes its place.
  expect(getProductCount(shop({ product_count: 0, pro_count: 12 }), 30)).toBe(12)
  expect(getProductCount(shop({ sales: 8 }), 0)).toBe(0)
  expect(getProductCount(shop({ sales: 8 }))).toBe(8)
  expect(formatScore(shop({ postage_score: 4.8, product_score: 4.9, service_score: 5 }))).toBe('4.9')
  expect(formatScore(shop({ product_score: 5 }))).toBe('0.0') // without a score for shipping, a shop isn't rated
  expect(getStoreType({ is_trader: 1, type_name: '企业入驻' })).toBe('商家自营')
  expect(getStoreType({ is_trader: 0, type_name: '企业入驻' })).toBe('企业入驻')
  expect(getStoreType({})).toBe('个人入驻')
})
