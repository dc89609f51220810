import { expect, test } from 'vitest'
import { getAnswerError } from './extendFields'

test.each([
  ['input', 1, ' ', '请填写公司'],
  ['input', 0, '', ''],
  ['email', 0, 'he@', '请填写正确的公司'],
  ['email', 0, 'he@chuanxing.com', ''],
  ['id_card', 1, '33010619900101123x', ''],
  ['address', 0, '杭州', ''],
  ['unknown', 1, '', ''],
])('validates a question of type %s, required %d, with the value %j', (type, is_require, value, error) => {
  expect(getAnswerError({ field: 'company', title: '公司', type, is_require, value })).toBe(error)
})
