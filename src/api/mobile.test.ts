import { expect, test } from 'vitest'
import { encodeMobile, encodeMobileFields, encodeMobilePayload, isMobileValue, normalizeMobile } from './mobile'

const phone = '13800138000'
const encoded = 'MTM4MDAxMzgwMDA='

test.each([
  [phone, true],
  ['12800138000', false],
  ['138001380001', false],
  [13800138000, false],
])('isMobileValue(%j) is %s', (value, expected) => {
  expect(isMobileValue(value)).toBe(expected)
})

test('reads a mobile number as people copy it, and leaves other texts alone', () => {
  expect(
    ['+86 136-0241-7790', '\u202D136 0241 7790\u202C', '（＋８６）１３６０２４１７７９０', '008613602417790'].map(
      normalizeMobile,
    ),
  ).toEqual(Array(4).fill('13602417790'))
  for (const text of ['136 0241', '021-58881234', '+1 360 241 7790', 'he 13602417790'])
    expect(normalizeMobile(text)).toBe(text)
})

test('encodes any text or number, and `undefined` as an empty text', () => {
  expect([phone, 13800138000, undefined].map(encodeMobile)).toEqual([encoded, encoded, ''])
  expect(Buffer.from(encodeMobile('１３８号'), 'base64').toString()).toBe('１３８号')
})

test.each([
  ['a text', phone, encoded],
  ['the phone field', { phone, type: 'login' }, { phone: encoded, type: 'login' }],
  ['a phone field without a valid mobile number', { phone: '0571' }, { phone: 'MDU3MQ==' }],
  ['not the field `mobile`, even if `phone` is empty', { phone: '', mobile: phone }, { phone: '', mobile: phone }],
])('encodes a payload: %s', (_title, payload, expected) => {
  expect(encodeMobilePayload<unknown>(payload)).toEqual(expected)
})

test('encodes mobile numbers at any depth, without changing other fields or the original record', () => {
  const order = {
    phone: '0571',
    post: { mobile: phone, note: phone },
    guests: [{ phone }, { phone: 13800138000 }],
    remark: null,
  }
  const before = structuredClone(order)
  expect(encodeMobileFields(order)).toEqual({
    phone: '0571',
    post: { mobile: encoded, note: phone },
    guests: [{ phone: encoded }, { phone: 13800138000 }],
    remark: null,
  })
  expect(order).toEqual(before)
})
