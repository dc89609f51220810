import { expect, test } from 'vitest'
import { backToNewest, defaultOrder, orderText, toggleOrder } from './listModes'

test('a key turns round with each tap, and only the time goes back to the newest', () => {
  let order = defaultOrder()
  const tap = (key: 'time' | 'see') => orderText(order = toggleOrder(order, key))
  const taps = ['time', 'see', 'time', 'time'] as const
  expect(orderText(order)).toBe('time_desc')
  expect(taps.map(tap)).toEqual(['time_asc', 'see_asc', 'time_desc', 'time_asc'])
  order = backToNewest(order)
  expect(orderText(order)).toBe('time_desc')
  expect(tap('see')).toBe('see_desc')
})
