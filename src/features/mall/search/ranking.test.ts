import { expect, test } from 'vitest'
import { buyersText, rankNumber } from './ranking'

test('places and buyers of the ranking', () => {
  expect([0, 8, 9].map(rankNumber)).toEqual(['01', '09', '10'])
  expect([0, 862, 10_000, 10_001, 12_345].map(buyersText)).toEqual(['', '862人买过', '10000人买过', '1.0001万人买过', '1.2345万人买过'])
})
