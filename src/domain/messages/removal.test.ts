import { expect, test } from 'vitest'
import { isRemovalFromGroup, isRemovalOf } from './removal'

test.each([
  [{ user_id: 5 }, true],
  [{ removed_user_ids: '3, 5' }, true],
  [{ userIds: [3, [5]] }, true],
  [{ user: { uid: '5' } }, true],
  [{ group_id: 8 }, true],
  [{ removed_user_ids: [3, 4] }, false],
])('%j is about person 5: %s', (payload, isMine) => {
  expect(isRemovalOf(payload, 5)).toBe(isMine)
})

test.each([
  [{ type: 'group_member_removed' }, true],
  [{ memberRemoved: '1' }, true],
  [{ member_removed: 0, msn: '你不在群里' }, false],
])('%j tells of a removal: %s', (payload, tells) => {
  expect(isRemovalFromGroup(payload)).toBe(tells)
})
