import { expect, test } from 'vitest'
import { userStorage } from '@/session/userStorage'
import { rememberListingCardSent, wasListingCardSent } from './sentListingCards'

test('a listing\'s card is sent to its owner only once a day', () => {
  const hour = 3_600_000
  rememberListingCardSent(7, 9, '101', hour) // buyer, seller, listing and time
  expect(wasListingCardSent('7', ' 9', 101, 24 * hour)).toBe(true)
  expect(wasListingCardSent(7, 9, 102, 24 * hour)).toBe(false)
  expect(wasListingCardSent(7, 9, 101, 25 * hour)).toBe(false)
  userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1').set(['broken'])
  expect(wasListingCardSent(7, 9, 101, 24 * hour)).toBe(false)
})
