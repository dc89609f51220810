import { expect, test } from 'vitest'
import { firstOrder, nextOrder, orderQuery } from './order'

test('the price turns around with each tap, also after a look at another order', () => {
  let order = firstOrder
  const tap = (kind: Parameters<typeof nextOrder>[1]) => {
    order = nextOrder(order, kind)
    return orderQuery(order)
  }
  expect(orderQuery(order)).toBe('')
  const taps = ['price', 'price', 'recommended', 'price', 'new'] as const
  expect(taps.map(tap)).toEqual(['price_desc', 'price_asc', '', 'price_desc', 'create_time'])
})
