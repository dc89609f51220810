import { expect, test } from 'vitest'
import { formatBalance, formatPredictionPower, readPredictionPower } from './beans'

// Beans are the app's own currency. The prediction power is a user's success at price predictions, in percent.

test('formats balances, from 10,000 on in 万', () => {
  expect([9999, 10_000, 123_456, -20_000, 12.5, 0.004].map(formatBalance)).toEqual([
    '9,999',
    '1万',
    '12.35万',
    '-2万',
    '12.5',
    '0',
  ])
})

test.each([
  [{ prediction_power: 62.5, summary: { win_rate: 71 } }, '62.5%'],
  [{ summary: { win_rate: 55.5 } }, '55.5%'],
  [{ summary: { win_count: 3, total: 8 } }, '38%'],
  [{ summary: { win_count: 3 } }, '0%'],
])('reads %j as a prediction power of %s', (record, text) => {
  expect(formatPredictionPower(readPredictionPower({ records: [], ...record }))).toBe(text)
})
