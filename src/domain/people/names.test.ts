/*
 * Checks which field supplies a display name, and which record does when several are given.
 */
import { expect, test } from 'vitest'
import { getUserDisplayName, getUserDisplayNameFromSources } from './names'

// Blank names and falsy ids are skipped, so uid 0 gives way to `userId` 9.
test.each([
  [null, '用户'],
  [{}, '用户'],
  [{ nickname: '  ', uid: 7 }, '用户7'],
  [{ uid: 0, user_id: '', userId: 9 }, '用户9'],
  [{ nickname: '老陈', remark_name: ' 陈工 ' }, '陈工'],
  [{ display_name: 0, nickname: '老陈' }, '0'], // a name can be a number
])('shows %j as %s', (user, name) => {
  expect(getUserDisplayName(user)).toBe(name)
})

// An id is enough to win: 用户5 comes before the later 老陈.
test.each([
  [[], '用户'],
  [[undefined, { nickname: '老陈' }], '老陈'],
  [[{ uid: 5 }, { nickname: '老陈' }], '用户5'],
])('uses the first record with a name or an id in %j: %s', (records, name) => {
  expect(getUserDisplayNameFromSources(...records)).toBe(name)
})
