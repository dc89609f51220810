import { expect, test } from 'vitest'
import type { StoreDetail } from '@/api/stores'
import { countText, productCount, scoreText, storeType } from './store'

const shop = (fields: Partial<StoreDetail>) => fields as StoreDetail

test('counts stay as they are below ten thousand', () => {
  const counts = { 0: '0', 1092: '1092', 9999: '9999', 10000: '1万', 15000: '1.5万', 19999: '2.0万', 20000: '2万', 很多: '0' }
  for (const [count, text] of Object.entries(counts)) expect([count, countText(count)]).toEqual([count, text])
  expect(countText(undefined)).toBe('0')
})

test('what a shop doesn\'t say itself comes from elsewhere', () => {
  expect(productCount(shop({ product_count: 0, pro_count: 12 }), 30)).toBe(12)
  expect(productCount(shop({ sales: 8 }), 0)).toBe(0)
  expect(productCount(shop({ sales: 8 }))).toBe(8)
  expect(scoreText(shop({ postage_score: '4.8', product_score: 4.9, service_score: '5' }))).toBe('4.9')
  expect(scoreText(shop({ product_score: 5 }))).toBe('0.0')
  expect([{ is_trader: 1, type_name: '企业入驻' }, { is_trader: 0, type_name: '企业入驻' }, {}].map(storeType)).toEqual(['商家自营', '企业入驻', '个人入驻'])
})
