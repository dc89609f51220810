/*
 * Checks signs, grouping and decimals, including a change that rounds to zero.
 */
import { expect, test } from 'vitest'
import { formatChange } from './formatChange'

test.each([
  [formatChange(0.6), '+0.60%'],
  [formatChange(-9.36), '-9.36%'],
  [formatChange(-0.001), '0.00%'],
  [formatChange(1305, '', 0), '+1,305'],
  [formatChange(-1234567.5, '', 1), '-1,234,567.5'],
])('a change reads %s', (text, expected) => { expect(text).toBe(expected) })
