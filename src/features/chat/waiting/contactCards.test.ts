import { expect, test } from 'vitest'
import { userStorage } from '@/session/userStorage'
import { rememberIntroduced, wasIntroduced } from './contactCards'

test('the owner of a listing is told once a day what it is about', () => {
  const hour = 3_600_000
  rememberIntroduced(7, 9, '101', hour)
  expect(wasIntroduced('7', ' 9', 101, 24 * hour)).toBe(true)
  expect(wasIntroduced(7, 9, 102, 24 * hour)).toBe(false)
  expect(wasIntroduced(7, 9, 101, 25 * hour)).toBe(false)
  userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1').set(['broken'])
  expect(wasIntroduced(7, 9, 101, 24 * hour)).toBe(false)
})
