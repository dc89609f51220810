import { expect, test } from 'vitest'
import { expandTypedNumber, parseTypedNumber, normalizeDigits } from './typedNumber'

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
  [
    23_500,
    ['2.35万', '¥2.35万元', '２．３５Ｗ', '23.5k', '￥23,500', '23500元/台', '23,500 台', ' 23500. ', '2.35万。'],
  ],
  [16_000, ['1万6', '1W6', '１万６千元', '16k', '1.6 万台', '1万6000', '1万6k']],
  [35_500, ['3万5千5百', '3万5千5', '35k5', '35k500']],
  [10_500, ['1万零5百', '1万零500', '10千5百']],
  [10_005, ['1万零5', '10005张']],
  [150_000_000, ['1亿5', '1亿5千万', '1.5亿', '15千万']],
  [-5, ['-5', '－5元']],
  [undefined, ['100-200', '1e5', '1,5', '1.2.3', '100 200', '0x10', 'Infinity', '1万左右', '面议', '万', '-', '']],
  // Could mean several numbers, or none.
  [undefined, ['1万65', '1万500', '1.6万5', '1万12千', '5千6万', '1万零', '零5', '3百万5', '1万6万']],
  [undefined, ['6222021234567890123张', '1234567890123456', '9999999999亿']], // a `Number` would be another one
])('each of these texts is parsed as %s', (number, texts) => {
  expect(texts.map(parseTypedNumber)).toEqual(texts.map(() => number))
})

test.each([
  ['2.35万', '23500'],
  ['1万6', '16000'],
  ['1,000 台', '1000'],
  ['0.50', '0.50'],
])('%s is written as %s in a number field', (typed, number) => {
  expect(expandTypedNumber(typed)).toBe(number)
})

test.each(['6222 0212 3456 7890 123', '6222021234567890123张', '100-200', '1e5', '几台'])(
  '%s stays as it is in a number field',
  typed => expect(expandTypedNumber(typed)).toBe(typed),
)
