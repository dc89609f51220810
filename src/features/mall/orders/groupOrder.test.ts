import { expect, test } from 'vitest'
import { isRecharge } from './groupOrder'

test('orders for beans have their own numbers', () => {
  expect(['rcb20260618', 'WX20260618', undefined].filter(number => isRecharge(number))).toEqual(['rcb20260618'])
})
