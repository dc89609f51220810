import { expect, test } from 'vitest'
import type { MarketHome } from '@/api/market'
import { formatTrend, pickNext, readTrend } from './trend'

const gpu = { code: 'gpu', name: 'GPU' }
const memory = { code: 'memory', name: '内存' }
const homeWith = (change_pct: unknown) => ({ products: [], trend: { summary: { change_pct } } }) as unknown as MarketHome

test('another category comes next, if there is one', () => {
  expect(pickNext([gpu, memory], 'gpu', () => 0.99)).toBe(memory)
  expect(pickNext([gpu], 'gpu')).toBe(gpu)
  expect(pickNext([])).toBeUndefined()
})

test.each([[0, '↑0.00%'], [-1.234, '↓-1.23%'], [2.5, '↑2.50%'], ['abc', undefined], [null, undefined], [undefined, undefined]])('%j is shown as %s', (change, text) => {
  const trend = readTrend(gpu, homeWith(change))
  expect(trend && formatTrend(trend.change)).toBe(text)
})

test('the line ends on the side that the figure tells', () => {
  const products = [{ prices_24h: [10, 20, 19] }, { prices_24h: [7, 300, 290] }]
  const run = readTrend(gpu, { ...homeWith(0.58), products } as unknown as MarketHome)!.run
  expect(run).toHaveLength(4)
  expect(run.at(-1)).toBeGreaterThan(run[0]!)
})
