import { expect, test } from 'vitest'
import { formatListingPrice, isFeaturedListingOpen, priceText } from './listing'

test.each([
  ['10000', '1.00万'],
  [15_000, '1.50万'],
  ['12345', '1.23万'],
  [123_456, '12.34万'],
  ['10004.5', '1万'],
  [11_013, '1.1万'],
  ['99999', '9.99万'],
  ['9999', '9999'],
  ['面议', '面议'],
])('%s costs %s', (price, text) => expect(formatListingPrice(price)).toBe(text))

test('only a wish leaves its price open', () => {
  for (const price of ['', '0', '0.00', 0]) expect(priceText('wish', price)).toBe('沟通协定')
  expect(priceText('goods', '0')).toBe('0')
})

test.each([
  [0, true, false, true],
  [1, true, false, false],
  [1, true, true, true],
  [1, false, false, true],
] as const)('featured %s, kept for members %s, a member %s: open %s', (is_high_quality, isForMembers, isMember, open) =>
  expect(isFeaturedListingOpen({ is_high_quality }, { isForMembers, isMember })).toBe(open))
