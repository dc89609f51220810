import { expect, test } from 'vitest'
import type { MarketHome } from '@/api/market'
import { formatTrend, pickNextCategory, readTrend } from './trend'

const gpu = { code: 'gpu', name: 'GPU' }
const memory = { code: 'memory', name: '内存' }
const homeWith = (change_pct: unknown) =>
  ({ products: [], trend: { summary: { change_pct } } }) as unknown as MarketHome

test('picks another category, if there is one', () => {
  expect(pickNextCategory([gpu, memory], 'gpu', () => 0.99)).toBe(memory) // 0.99 replaces the random number
  expect(pickNextCategory([gpu], 'gpu')).toBe(gpu)
  expect(pickNextCategory([])).toBeUndefined()
})

test.each([
  [0, '↑0.00%'],
  [-1.234, '↓-1.23%'],
  [2.5, '↑2.50%'],
  ['abc', undefined],
  [null, undefined],
  [undefined, undefined],
])('shows a change of %j as %s', (change, text) => {
  const trend = readTrend(gpu, homeWith(change))
  expect(trend && formatTrend(trend.changePercent)).toBe(text)
})

test('draws a rising line for a positive change, even if the last prices fell', () => {
  const products = [{ prices_24h: [10, 20, 19] }, { prices_24h: [7, 300, 290] }]
  const { points } = readTrend(gpu, { ...homeWith(0.58), products } as unknown as MarketHome)!
  // A computed first point, then the sum of both products' prices at each of the three times.
  expect(points).toHaveLength(4)
  expect(points.at(-1)).toBeGreaterThan(points[0]!)
})
