import { expect, test } from 'vitest'
import { expandTypedNumber, parseTypedNumber, normalizeDigits, expandQuantity } from './typedNumber'

test.each([
  ['１００。５', '100.5'],
  ['1．5', '1.5'],
  ['1,234,567', '1234567'],
  ['1000,000', '1000000'], // while the user types the next thousands
  ['100。', '100.'], // before the user types the decimals
  ['面议，17000-18000', '面议，17000-18000'],
])('%s is normalized to %s', (typed, normalized) => {
  expect(normalizeDigits(typed)).toBe(normalized)
})

test.each([
  [23_500, ['2.35万', '¥2.35万元', '２．３５Ｗ', '23.5k', '￥23,500', '23500元/台', '23,500 台', ' 23500. ', '2.35万。']],
  [-5, ['-5', '－5元']],
  [undefined, ['100-200', '1e5', '1万5', '1,5', '1.2.3', '100 200', '0x10', 'Infinity', '1万左右', '面议', '万', '-', '']],
])('each of these texts is parsed as %s', (number, texts) => {
  expect(texts.map(parseTypedNumber)).toEqual(texts.map(() => number))
})

test.each([
  ['2.35万', '23500', '23500'],
  ['1,000 台', '1000', '1000'],
  ['0.50', '0.50', '0.50'],
  ['6222 0212 3456 7890 123', '6222 0212 3456 7890 123', '6222 0212 3456 7890 123'], // a bank card number
  ['100-200', '100-200', '100-200'],
  ['1e5', '1e5', '1e5'],
  ['几台', '几台', ''], // a quantity needs a digit
])('%s becomes %s in a number field, and %s in a quantity field', (typed, number, quantity) => {
  expect({ number: expandTypedNumber(typed), quantity: expandQuantity(typed) }).toEqual({ number, quantity })
})
