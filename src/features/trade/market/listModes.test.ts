import { expect, test } from 'vitest'
import { withNewestFirst, createSortOrder, toOrderParameter, toggleSortOrder } from './listModes'

test('each tap on time or views (`see`) reverses its direction, and newest first resets only the time', () => {
  let order = createSortOrder()
  const tap = (key: 'time' | 'see') => toOrderParameter((order = toggleSortOrder(order, key)))
  const taps = ['time', 'see', 'time', 'time'] as const
  expect(toOrderParameter(order)).toBe('time_desc')
  expect(taps.map(tap)).toEqual(['time_asc', 'see_asc', 'time_desc', 'time_asc'])
  order = withNewestFirst(order)
  expect(toOrderParameter(order)).toBe('time_desc')
  expect(tap('see')).toBe('see_desc')
})
