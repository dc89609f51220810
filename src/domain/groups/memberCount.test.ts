import { expect, test } from 'vitest'
import { getGroupMemberCount } from './memberCount'

test.each([
  [{ member_count: '12' }, 12],
  [{ memberCount: 0 }, 0],
  [{ member_count: '', group: { member_num: 8 } }, 8],
  [{ member_count: -1 }, null],
  [{ member_count: 3.5, members_count: ' ' }, null],
  ['486', null],
])('reads the member count of %j as %j', (group, count) => {
  expect(getGroupMemberCount(group)).toBe(count)
})
