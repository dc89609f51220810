import { expect, test } from 'vitest'
import { chooseValue, countRange, limitText } from './sku'

const sku = (text: string, stock = 5) => ({ values: text.split(' '), stock })
const skus = [sku('涡轮 一年'), sku('涡轮 三年'), sku('水冷 三年', 0), sku('风扇 一年 ')]

test('choosing a value keeps the others, or finds the nearest that there is', () => {
  expect(chooseValue(skus, skus[0]!, 1, '三年')).toBe(skus[1])
  expect(chooseValue(skus, skus[1]!, 0, '水冷')).toBe(skus[2]) // sold out, and still what was asked for
  expect(chooseValue(skus, skus[0]!, 0, '水冷')).toBe(skus[2])
  expect(chooseValue([sku('甲 一', 0), sku('乙 二', 0), sku('乙 三')], sku('甲 一'), 0, '乙')).toEqual(sku('乙 三'))
  expect(chooseValue(skus, skus[0]!, 0, '没有的')).toBe(skus[0])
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
