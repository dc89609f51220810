import { expect, test } from 'vitest'
import { isFeaturedListingOpen, priceText } from './listing'

test('only a wish leaves its price open', () => {
  for (const price of ['', '0', '0.00', 0]) expect(priceText('wish', price)).toBe('沟通协定')
  expect(priceText('goods', '0')).toBe('0')
})

test.each([
  [0, true, false, true],
  [1, true, false, false],
  [1, true, true, true],
  [1, false, false, true],
] as const)('featured %s, kept for members %s, a member %s: open %s', (is_high_quality, isForMembers, isVip, open) =>
  expect(isFeaturedListingOpen({ is_high_quality }, { isForMembers, isVip })).toBe(open))
