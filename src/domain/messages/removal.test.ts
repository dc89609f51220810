/*
 * Checks both questions about a removal: whether a message reports one, and whether it names a
 * given user.
 */
import { expect, test } from 'vitest'
import { isRemovalFromGroup, isRemovalOf } from './removal'

// Ids are compared as texts, so '5' from the server matches the number 5.
test.each([
  [[3, '5'], true],
  [[], false], // only the group's record tells
  [[3, 4], false],
])('a removal of the users %j names user 5: %s', (user_ids, isNamed) => {
  expect(isRemovalOf({ user_ids }, 5)).toBe(isNamed)
})

test.each([
  [{ notice_type: 'group_user_removed' }, true],
  [{ member_removed: true }, true],
  // The message's text doesn't count.
  [{ member_removed: false, notice_type: 'member_joined', msn: '你不在群里' }, false],
])('recognizes whether %j reports a removal: %s', (message, isRemoval) => {
  expect(isRemovalFromGroup(message)).toBe(isRemoval)
})
