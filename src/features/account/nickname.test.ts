import { expect, test } from 'vitest'
import { getNicknameValidationError } from './nickname'

/** Spaces at the ends don't count. */
const CURRENT_NICKNAME = ' 何以川'

test.each([
  ['何以川 ', '新昵称不能与当前昵称相同！'],
  ['   ', '昵称不能为空！'],
  ['\u200F\u202E', '昵称不能为空！'], // invisible characters
  ['\u3164\u200B\u2800', '昵称不能为空！'], // invisible characters
  [undefined, '昵称不能为空！'],
  ['👨‍👩‍👧', ''], // invisible characters join its parts
  ['何以川2', ''],
])('validates the new nickname %j', (name, error) => {
  expect(getNicknameValidationError(name, CURRENT_NICKNAME)).toBe(error)
})
