import { expect, test } from 'vitest'
import { userStorage } from '@/session/userStorage'
import { rememberListingCardSent, wasListingCardSent } from './sentListingCards'

test("remembers for a day that a listing's card was sent to its owner, and ignores broken records", () => {
  const hour = 3_600_000
  rememberListingCardSent(7, 9, '101', hour) // sender, owner, listing and time
  expect(wasListingCardSent('7', ' 9', 101, 24 * hour)).toBe(true) // the same ids in other forms
  expect(wasListingCardSent(7, 9, 102, 24 * hour)).toBe(false)
  expect(wasListingCardSent(7, 9, 101, 25 * hour)).toBe(false)
  userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1').set(['broken'])
  expect(wasListingCardSent(7, 9, 101, 24 * hour)).toBe(false)
})
