import { expect, test } from 'vitest'
import { isRemovalFromGroup, isRemovalOf } from './removal'

test.each([
  [[3, '5'], true],
  [[], true],
  [[3, 4], false],
])('a removal of %j is about person 5: %s', (user_ids, isMine) => {
  expect(isRemovalOf({ user_ids }, 5)).toBe(isMine)
})

test.each([
  [{ notice_type: 'group_user_removed' }, true],
  [{ member_removed: true }, true],
  [{ member_removed: false, notice_type: 'member_joined', msn: '你不在群里' }, false],
])('%j tells of a removal: %s', (payload, tells) => {
  expect(isRemovalFromGroup(payload)).toBe(tells)
})
