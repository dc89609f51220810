import { expect, test } from 'vitest'
import type { GoodsDetail } from '@/api/goods'
import { selectSkuByValue, getQuantityRange, findSelectedSku, getLimitText, normalizeSkus } from './sku'

const sku = (text: string, stock = 5) => ({ values: text.split(' '), stock })
const skus = [sku('涡轮 一年'), sku('涡轮 三年'), sku('水冷 三年', 0), sku('风扇 一年')]

test('selecting a value keeps the other values, or finds the most similar variant', () => {
  expect(selectSkuByValue(skus, skus[0]!, 1, '三年')).toBe(skus[1])
  expect(selectSkuByValue(skus, skus[1]!, 0, '水冷')).toBe(skus[2]) // sold out, but the user chose it
  expect(selectSkuByValue(skus, skus[0]!, 0, '水冷')).toBe(skus[2])
  expect(selectSkuByValue(skus, skus[0]!, 0, '没有的')).toBe(skus[0])
  const soldOut = sku('乙 二', 0)
  const available = sku('乙 三')
  expect(selectSkuByValue([soldOut, available], sku('甲 一'), 0, '乙')).toBe(available)
})

test('a product without variants gets one; a bundle that contains such a product is removed', async () => {
  const data = {
    price: '68.00',
    stock: 3,
    skus: [],
    discounts: [
      { discountsProduct: [{ skus: [sku('一')] }, { skus: [] }] },
      { discountsProduct: [{ skus: [sku('一')] }] },
    ],
  }
  const { data: goods } = await normalizeSkus(Promise.resolve({ data: data as unknown as GoodsDetail }))
  expect(goods).toMatchObject({
    skus: [{ values: [], price: '68.00', stock: 3 }],
    discounts: [{ discountsProduct: [{}] }],
  })
})

test('finds a selected variant by its id, or else by its text', () => {
  const savedSkus = [
    { ...skus[0]!, unique: 'a' },
    { ...skus[1]!, unique: 'b' },
  ]
  expect(findSelectedSku(savedSkus, { unique: 'a', sku: '' })).toBe(savedSkus[0])
  expect(findSelectedSku(savedSkus, { unique: '', sku: '涡轮 / 三年' })).toBe(savedSkus[1])
  expect(findSelectedSku(savedSkus, { unique: '', sku: '水冷,三年' })).toBeUndefined() // not one of `savedSkus`
})

test.each([
  [{ once_min_count: 8, once_max_count: 96 }, 960, { min: 8, max: 96 }, '8件起购，最多96件'],
  [{ once_min_count: 8, once_max_count: 96 }, 20, { min: 8, max: 20 }, '8件起购，最多96件'],
  [{ once_min_count: 0, once_max_count: 2 }, 9, { min: 1, max: 9 }, ''], // a maximum without a minimum doesn't count
  [{}, 0, { min: 1, max: 999_999 }, ''], // sold-out products can't be bought, so a stock of 0 sets no limit
])('quantity limits %o with %i in stock', (limits, stock, range, text) => {
  expect(getQuantityRange(limits, stock)).toEqual(range)
  expect(getLimitText(limits)).toBe(text)
})
