import { expect, test } from 'vitest'
import { formatYuanWithCents, toCents } from './amount'

test.each([
  ['19800.00', 1_980_000],
  ['1,280.5', 128_050],
  [0.29, 29],
  [1.005, 101],
  [-0.5, -50],
  ['¥35,040.00', 3_504_000],
  [5.551115123125783e-17, 0],
  ['面议', Number.NaN],
  ['.', Number.NaN],
  ['', Number.NaN],
  [undefined, Number.NaN],
])('%s are %d cents', (value, cents) => {
  expect(toCents(value)).toBe(cents)
})

test('cents are written with two decimals', () => {
  expect([1_980_000, 5, 0, -50, Number.NaN].map(formatYuanWithCents)).toEqual([
    '19800.00',
    '0.05',
    '0.00',
    '-0.50',
    '--',
  ])
  expect(formatYuanWithCents(toCents(0.1) + toCents(0.2))).toBe('0.30')
})
