import { expect, test } from 'vitest'
import { isFeaturedListingOpen, formatListingPrice } from './listing'

test('a wish without a price is negotiable, goods aren\'t', () => {
  for (const price of ['', '0', '0.00', 0]) expect(formatListingPrice('wish', price)).toBe('沟通协定')
  expect(formatListingPrice('goods', '0')).toBe('0')
})

test.each([
  ['9999.5', '9999.5'],
  ['10000', '1.00万'],
  ['10004', '1万'],
  ['12345', '1.23万'],
  ['99999.99', '9.99万'], // never rounded up
  ['面议', '面议'],
])('%s is shown as %s', (price, text) => expect(formatListingPrice('goods', price)).toBe(text))

// Operators can limit the owners of featured listings (`is_high_quality` 1) to members.
test.each([
  [0, true, false, true],
  [1, true, false, false],
  [1, true, true, true],
  [1, false, false, true],
] as const)('featured %s, only for members %s, viewer is a member %s: may see the owner %s', (is_high_quality, isForMembers, isVip, maySeeOwner) =>
  expect(isFeaturedListingOpen({ is_high_quality }, { isForMembers, isVip })).toBe(maySeeOwner))
