import { expect, test } from 'vitest'
import { readMembers } from '@/domain/groups/members'
import { canAddGroupAdmins, memberActions } from './memberActions'
import type { MemberActionName } from './memberActions'

const members = readMembers([
  { user_id: 1, role: 'owner', nickname: '群主' },
  { user_id: 2, role: 'admin', nickname: '管理员' },
  { user_id: 3, role: 'member', nickname: '群员' },
  { user_id: 4, role: 'member', nickname: '静音', is_muted: 1 },
])

test.each<[MemberActionName, 'owner' | 'admin' | 'member' | '', string[]]>([
  ['add_admin', 'owner', ['群员', '静音']],
  ['transfer', 'owner', ['管理员', '群员', '静音']],
  ['mute', 'admin', ['群主', '管理员', '群员']], // all who aren't muted yet; the server refuses the owner and admins
  ['remove', 'owner', ['管理员', '群员', '静音']],
  ['remove', 'admin', ['群员', '静音']],
  ['remove', 'member', []],
  ['remove', '', []],
])('%s: a user with the role %j may choose %j', (name, role, names) => {
  expect(members.filter(member => memberActions[name].canChoose(member, role)).map(member => member.name)).toEqual(
    names,
  )
})

test('limits the number of admins', () => {
  const mayAdd = (selectedCount: number, maxMembers?: string) =>
    canAddGroupAdmins({ members, maxMembers, selectedCount })
  // There is one admin already. A group for 100 members may have two, and one of unknown size ten.
  expect(mayAdd(1, '100')).toBe(true)
  expect(mayAdd(2, '100')).toBe(false)
  expect(mayAdd(9)).toBe(true)
  expect(mayAdd(10)).toBe(false)
})
