/*
 * Covers how prices are shown and who may see the owner of a featured listing.
 */
import { expect, test } from 'vitest'
import { isFeaturedListingOpen, formatListingPrice } from './listing'

test("a wish without a price is negotiable, goods aren't", () => {
  // Each of these becomes 0 as a number, even the empty string.
  for (const price of ['', '0', '0.00', 0]) expect(formatListingPrice('wish', price)).toBe('沟通协定')
  expect(formatListingPrice('goods', '0')).toBe('0')
})

test('a price is never rounded up', () => {
  // 12345 / 100 is cut to 123, which gives 1.23. Prices below 10,000 come back unchanged.
  expect(['9999.99', 10_000, '12345', 99_999].map(price => formatListingPrice('goods', price))).toEqual([
    '9999.99',
    '1.00万',
    '1.23万',
    '9.99万',
  ])
})

// Operators can hide the owners of featured listings (`is_high_quality` 1) from users who aren't members.
test.each([
  [0, true, false, true],
  [1, true, false, false],
  [1, true, true, true],
  [1, false, false, true],
] as const)(
  'featured %s, only for members %s, viewer is a member %s: may see the owner %s',
  (is_high_quality, isForMembers, isVip, maySeeOwner) =>
    expect(isFeaturedListingOpen({ is_high_quality }, { isForMembers, isVip })).toBe(maySeeOwner),
)
