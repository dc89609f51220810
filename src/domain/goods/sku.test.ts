import { expect, test } from 'vitest'
import type { GoodsDetail } from '@/api/goods'
import { chooseValue, countRange, findSku, limitText, withSkus } from './sku'

const sku = (text: string, stock = 5) => ({ values: text.split(' '), stock })
const skus = [sku('涡轮 一年'), sku('涡轮 三年'), sku('水冷 三年', 0), sku('风扇 一年 ')]

test('choosing a value keeps the others, or finds the nearest that there is', () => {
  expect(chooseValue(skus, skus[0]!, 1, '三年')).toBe(skus[1])
  expect(chooseValue(skus, skus[1]!, 0, '水冷')).toBe(skus[2]) // sold out, but the user chose it
  expect(chooseValue(skus, skus[0]!, 0, '水冷')).toBe(skus[2])
  expect(chooseValue([sku('甲 一', 0), sku('乙 二', 0), sku('乙 三')], sku('甲 一'), 0, '乙')).toEqual(sku('乙 三'))
  expect(chooseValue(skus, skus[0]!, 0, '没有的')).toBe(skus[0])
})

test('a product without variants is its own one; a bundle with such a product is left out', async () => {
  const data = { price: '68.00', stock: 3, skus: [], discounts: [{ discountsProduct: [{ skus: [sku('一')] }, { skus: [] }] }, { discountsProduct: [{ skus: [sku('一')] }] }] }
  const { data: goods } = await withSkus(Promise.resolve({ data: data as unknown as GoodsDetail }))
  expect(goods).toMatchObject({ skus: [{ values: [], price: '68.00', stock: 3 }], discounts: [{ discountsProduct: [{}] }] })
})

test('a line without the number of its variant is known by its words', () => {
  const known = [{ ...skus[0]!, unique: 'a' }, { ...skus[1]!, unique: 'b' }]
  expect(findSku(known, { unique: 'a', sku: '' })).toBe(known[0])
  expect(findSku(known, { unique: '', sku: '涡轮 / 三年' })).toBe(known[1])
  expect(findSku(known, { unique: '', sku: '水冷,三年' })).toBeUndefined()
})

test.each([
  [{ once_min_count: 8, once_max_count: 96 }, 960, { min: 8, max: 96 }, '8件起购，最多96件'],
  [{ once_min_count: 8, once_max_count: 96 }, 20, { min: 8, max: 20 }, '8件起购，最多96件'],
  [{ once_min_count: 0, once_max_count: 2 }, 9, { min: 1, max: 9 }, ''],
  [{}, 0, { min: 1, max: 999_999 }, ''],
])('limits %o with %i in stock', (limits, stock, range, text) => {
  expect(countRange(limits, stock)).toEqual(range)
  expect(limitText(limits)).toBe(text)
})
