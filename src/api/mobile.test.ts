import { expect, test } from 'vitest'
import { encodeMobile, encodeMobileFields, encodeMobilePayload, isMobileValue } from './mobile'

const phone = '13800138000'
const encoded = 'MTM4MDAxMzgwMDA='

test.each([
  [phone, true],
  ['12800138000', false],
  ['138001380001', false],
  [13800138000, false],
])('%j is a mobile number: %s', (value, expected) => {
  expect(isMobileValue(value)).toBe(expected)
})

test('encodes any text, and nothing as nothing', () => {
  expect([phone, 13800138000, undefined].map(encodeMobile)).toEqual([encoded, encoded, ''])
  expect(Buffer.from(encodeMobile('１３８号'), 'base64').toString()).toBe('１３８号')
})

test.each([
  ['a text', phone, encoded],
  ['the phone field', { phone, type: 'login' }, { phone: encoded, type: 'login' }],
  ['a phone field that holds no mobile number', { phone: '0571' }, { phone: 'MDU3MQ==' }],
  ['no phone', { phone: '', mobile: phone }, { phone: '', mobile: phone }],
])('payload with %s', (_what, payload, expected) => {
  expect(encodeMobilePayload<unknown>(payload)).toEqual(expected)
})

test('encodes mobile numbers at any depth and leaves the rest and the original alone', () => {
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
