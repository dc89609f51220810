import { expect, test } from 'vitest'
import { backToNewest, firstOrder, orderText, turnOrder } from './listModes'

test('a key turns round with each tap, and only the time goes back to the newest', () => {
  let order = firstOrder()
  const tap = (key: 'time' | 'see') => orderText(order = turnOrder(order, key))
  expect([orderText(order), tap('time'), tap('see'), tap('time'), tap('time')]).toEqual(['time_desc', 'time_asc', 'see_asc', 'time_desc', 'time_asc'])
  order = backToNewest(order)
  expect([orderText(order), tap('see')]).toEqual(['time_desc', 'see_desc'])
})
