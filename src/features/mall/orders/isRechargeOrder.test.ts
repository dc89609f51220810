import { expect, test } from 'vitest'
import { isRechargeOrder } from './isRechargeOrder'

test('recognises an order for beans by its number', () => {
  expect(['rcb20260618', 'WX20260618', undefined].filter(number => isRechargeOrder(number))).toEqual(['rcb20260618'])
})
