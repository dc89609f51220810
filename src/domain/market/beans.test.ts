import { expect, test } from 'vitest'
import { formatBalance, readBeans } from './beans'

test.each([
  [9999, '9999'],
  [{ beans: null, balance: '10,000' }, '1万'],
  [{ compute_beans: 123_456 }, '12.35万'],
  [{ amount: -20_000 }, '-2万'],
  [{ balance: 0, amount: 5 }, '0'],
  ['12.5', '12.5'],
  [0.004, '0'],
  [null, '0'],
  [{ beans: 'many' }, '0'],
])('%j is a balance of %s', (data, text) => {
  expect(formatBalance(readBeans(data).balance)).toBe(text)
})

test('the answer about beans may bring the prediction power along', () => {
  expect(readBeans({ balance: 1, prediction_power: '72%' }).power).toBe('72%')
  expect(readBeans({ balance: 1, prediction_power: 0 }).power).toBeUndefined()
})
