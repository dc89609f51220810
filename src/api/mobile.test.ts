import { expect, test } from 'vitest'
import { encodeMobile, encodeMobileFields, encodeMobilePayload, isMobileValue } from './mobile'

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
  const order = { phone: '0571', post: { mobile: phone, note: phone }, guests: [{ phone }, { phone: 13800138000 }], remark: null }
  const before = structuredClone(order)
  expect(encodeMobileFields(order)).toEqual({
    phone: '0571',
    post: { mobile: encoded, note: phone },
    guests: [{ phone: encoded }, { phone: 13800138000 }],
    remark: null,
  })
  expect(order).toEqual(before)
})
