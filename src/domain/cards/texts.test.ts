import { expect, test } from 'vitest'
import { createEmptyForm, getFormErrors, toFormFields } from './form'
import { formatSupplyCardPriceText, formatSupplyCardPriceWithCurrency, normalizeSupplyCardModelText } from './texts'
import { formatMoment, readMoment } from './times'

test.each([
  ['8,000', '8,000', '￥8,000'],
  ['10000', '1万', '￥1万'],
  ['￥ 12,345', '1.23万', '￥1.23万'],
  [99_999, '10万', '￥10万'],
  ['1.5万', '1.5万', '￥1.5万'],
  ['面议', '面议', '￥面议'], // every text gets the sign
  [' ', '', ''],
])('formats the price %j as %j, and as %j with a currency sign', (price, text, textWithCurrency) => {
  expect(formatSupplyCardPriceText(price)).toBe(text)
  expect(formatSupplyCardPriceWithCurrency(price)).toBe(textWithCurrency)
})

test('accepts a price above zero or a text, but no exponent', () => {
  const isValid = (price: string) =>
    !getFormErrors('product', { ...toFormFields(createEmptyForm('product')), price }).price
  for (const price of ['17,200元', '１７２００', '1.7万', '面议', '17000-18000'])
    expect(isValid(price), price).toBe(true)
  for (const price of ['0', '-5', '－5元', '0.00', '￥0', '1e5', '1.2.3', '1万65', '-', ' '])
    expect(isValid(price), price).toBe(false)
})

test.each([
  ['GPU / A100 / 80G', 'GPU', 'A100 / 80G'],
  ['GPU>GPU>A100', 'GPU', 'A100'],
  ['GPU', 'GPU', 'GPU'],
  ['A100>80G', 'GPU', 'A100 / 80G'],
  ['A100/80G', '', 'A100/80G'], // without a category, the text stays as it is
])('the model %s in the category %s is shown as %s', (model, category, text) => {
  expect(normalizeSupplyCardModelText(model, category)).toBe(text)
})

test('reads times in all forms that the server sends, and formats days and texts', () => {
  const moment = Date.parse('2026-03-05T09:07+08:00')
  for (const value of [
    moment,
    moment / 1000,
    String(moment / 1000),
    '2026/3/5 9:07',
    '2026-03-05 09:07:00',
    new Date(moment).toISOString(),
  ])
    expect(readMoment(value)).toBe(moment)
  for (const value of [undefined, '', 'soon', 0]) expect(readMoment(value)).toBe(0)
  expect(readMoment('2026-03-05')).toBe(Date.parse('2026-03-05T00:00+08:00'))
  expect(formatMoment(readMoment('2026.3.5', { endOfDay: true }))).toBe('北京时间 03-05 23:59')
  expect(formatMoment('一周内')).toBe('一周内')
})
