import { expect, test } from 'vitest'
import { defaultSort, getNextSort, toOrderParameter } from './sortOrder'

test('each tap on the price reverses its direction, also after another order was active', () => {
  let sort = defaultSort
  const tap = (kind: Parameters<typeof getNextSort>[1]) => {
    sort = getNextSort(sort, kind)
    return toOrderParameter(sort)
  }
  expect(toOrderParameter(sort)).toBe('')
  const taps = ['price', 'price', 'recommended', 'price', 'new'] as const
  expect(taps.map(tap)).toEqual(['price_desc', 'price_asc', '', 'price_desc', 'create_time'])
})
