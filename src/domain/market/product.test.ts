import { expect, test } from 'vitest'
import { readCandles, formatCandleDate } from './candles'
import { formatNumber, splitQuotePrice } from './numbers'
import { readCategories, readProduct } from './product'

const row = { id: 0, code: '', name: '', brand: '', category_code: '', category_name: '' }

test.each([
  [
    'with a code in place of an id',
    { code: ' H1 ', latest_price: 93_000.5, change_24h: -12, change_pct_24h: -0.97 },
    { key: 'H1', code: 'H1', price: '93,000.5', delta: '-12', rate: '-0.97%', direction: 'down' },
  ],
  [
    'with the price of the day before',
    { latest_price: 128.5, change_24h: -1.5, change_pct_24h: -1.15 },
    { delta: '-1.5', rate: '-1.15%', direction: 'down', basePrice: 130 },
  ],
  ['without a rate', { latest_price: 130, change_24h: -0.4000001 }, { delta: '-0.4', rate: '--', direction: 'down' }],
  [
    'with a change that rounds to 0',
    { latest_price: 100, change_24h: -0.001, change_pct_24h: -0.001 },
    { delta: '+0', rate: '+0.00%', direction: 'flat' },
  ],
  [
    'with a rate that rounds to 0, and keeps its sign',
    { latest_price: 218_600, change_24h: -4, change_pct_24h: -0.0018 },
    { delta: '-4', rate: '-0.00%', direction: 'down' },
  ],
  ['without a change', { latest_price: 7 }, { price: '7', delta: '--', direction: 'flat', prices: [] }],
  ['without a price', {}, { key: 'row 0', price: '', high: '', rate: '--' }],
])('reads a product %s', (_, fields, product) => {
  expect(readProduct({ ...row, ...fields })).toMatchObject(product)
})

test('a product without a price history gets its first and its last price', () => {
  expect(readProduct({ ...row, latest_price: 100, change_24h: 5 })).toMatchObject({ prices: [95, 100], basePrice: 95 })
})

test('a price or change that is a text gives the chart no prices', () => {
  expect(readProduct({ ...row, latest_price: 100, change_24h: '--' as unknown as number })).toMatchObject({
    price: '100',
    prices: [],
    basePrice: undefined,
  })
  const latest_price = '面议' as unknown as number
  expect(readProduct({ ...row, latest_price, change_24h: 5 })).toMatchObject({
    price: '面议',
    prices: [],
    basePrice: undefined,
  })
})

test('leaves out candles with a missing price, and the others keep their dates', () => {
  const data = [
    [1, 2, 0.5, 3],
    [1, 2, 3],
    ['x', 1, 1, 1],
    [4, null, 3, 6],
    [4, 5, 3, 6],
  ] as number[][]
  expect(readCandles({ chart: { categories: ['a', 'b', 'c', 'd', ''], series: [{ data: [] }, { data }] } })).toEqual([
    // the first series with rows counts
    { time: 'a', open: 1, close: 2, low: 0.5, high: 3 },
    { time: '5', open: 4, close: 5, low: 3, high: 6 }, // the fifth candle has no date, and shows its number
  ])
})

test('formats dates of candles', () => {
  expect(['2026-06-05', '20260605', '2026/06/05 10:00', 'W18'].map(time => formatCandleDate(time))).toEqual([
    '06-05',
    '06-05',
    '06-05',
    'W18',
  ])
  expect(formatCandleDate('2026-06-01', true)).toBe('2026-06') // `true`: the candle of a month
})

test('formats market prices in full, and prices of quotes with their unit', () => {
  expect([1_234_567.8912, 412.5, '9,550', '面议', undefined].map(value => formatNumber(value))).toEqual([
    '1,234,567.891',
    '412.5',
    '9,550',
    '面议',
    '',
  ])
  // From 10,000 on, multiples of 100 are in 万, and other prices stay exact. Lower prices have two decimals.
  expect([25_000, 12_345, 10_000, '9800', 'x'].map(value => Object.values(splitQuotePrice(value)).join(' '))).toEqual([
    '2.5 万',
    '12,345 ',
    '1 万',
    '9800.00 ',
    ' ',
  ])
})

test('skips categories without a name or a code', () => {
  const rows = [
    { code: 'gpu', name: 'GPU' },
    { code: 'x', name: '' },
    { code: '', name: 'y' },
    { code: ' memory ', name: ' 内存 ' },
  ]
  expect(readCategories(rows)).toEqual([
    { code: 'gpu', name: 'GPU' },
    { code: 'memory', name: '内存' },
  ])
})
