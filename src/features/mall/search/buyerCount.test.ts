/*
 * Checks the text for buyer counts around its threshold.
 */
import { expect, test } from 'vitest'
import { formatBuyerCount } from './buyerCount'

// Exactly 10,000 is still written out; 10,001 becomes 1.0001万.
test('more than 10,000 buyers are counted in 万', () => {
  expect([0, 862, 10_000, 10_001, 12_345].map(formatBuyerCount)).toEqual([
    '',
    '862人买过',
    '10000人买过',
    '1.0001万人买过',
    '1.2345万人买过',
  ])
})
