/*
 * Covers who may be chosen for an action, how the rows of the choosing page are ordered, and how
 * many admins a group may have. The first two tests share four members: an owner, an admin, an
 * ordinary member and a muted one. Names stand for members in the expectations, so they have to
 * stay unique.
 */
import { expect, test } from 'vitest'
import { readMembers } from '@/domain/groups/members'
import { canAddGroupAdmins, memberActions } from './memberActions'
import type { MemberActionName } from './memberActions'
import { buildMemberRows } from './memberRows'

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
  // Filtering keeps the order of the list, so the expected names must follow it too.
  expect(members.filter(member => memberActions[name].canChoose(member, role)).map(member => member.name)).toEqual(
    names,
  )
})

test.each<[MemberActionName, string[], string[]]>([
  ['add_admin', ['群主', '管理员'], ['群员', '静音']],
  ['mute', ['静音'], ['群主', '管理员', '群员']],
  ['remove', [], ['管理员', '群员', '静音']],
])('%s: the owner sees %j, to whom it was applied already, before %j', (actionName, alreadyDone, others) => {
  const rows = buildMemberRows({ actionName, members, role: 'owner', adminLimit: 10 })
  // Heading rows have no member and are left out. A muted member under "mute" becomes "静音 false".
  const names = rows.flatMap(row => ('member' in row ? [`${row.member.name} ${row.canBeChosen}`] : []))
  expect(names).toEqual([...alreadyDone.map(name => `${name} false`), ...others.map(name => `${name} true`)])
})

test('limits the number of admins', () => {
  const mayAdd = (selectedCount: number, maxMembers?: string) =>
    canAddGroupAdmins({ members, maxMembers, selectedCount })
  // There is one admin already. A group for 100 members may have two, and one of unknown size ten.
  expect(mayAdd(1, '100')).toBe(true)
  // 100 / 50 allows two admins, but one existing and two selected make three.
  expect(mayAdd(2, '100')).toBe(false)
  expect(mayAdd(9)).toBe(true)
  // An unknown size counts as 500, and 500 / 50 is ten: 1 + 9 still fits, 1 + 10 doesn't.
  expect(mayAdd(10)).toBe(false)
})
