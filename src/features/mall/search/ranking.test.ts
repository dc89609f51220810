/*
 * Checks that zero-based ranks become two-digit numbers from 01, and that buyer counts switch to 万
 * above 10,000.
 */
import { expect, test } from 'vitest'
import { formatBuyerCount, formatRank } from './ranking'

test('formats ranks and numbers of buyers', () => {
  expect([0, 8, 9].map(formatRank)).toEqual(['01', '09', '10'])
  expect([0, 862, 10_000, 10_001, 12_345].map(formatBuyerCount)).toEqual(['', '862人买过', '10000人买过', '1.0001万人买过', '1.2345万人买过'])
})
