import { expect, test } from 'vitest'
import type { GroupRole } from '@/api/groups'
import { createSenderMention, searchMembers, matchesEverybody, readRoster } from './roster'

const row = (user_id: number, nickname: string | null, role: GroupRole, user: object = {}) => ({
  id: user_id + 1000,
  user_id,
  nickname,
  role,
  user: { uid: user_id, nickname: '用户', avatar: '', ...user },
})

const roster = readRoster([
  row(3, '周岩', 'member'),
  row(4, '陈屿', 'member', { real_name: 'Chen Yu' }),
  row(4, '陈屿', 'member'),
  row(5, null, 'admin', { nickname: '顾南' }),
  row(6, '林晚舟-鼎新', 'owner', { nickname: '林晚舟' }),
  { nickname: '没有编号' }, // left out, because it has no user id
])

test('lists each member once: the owner, admins, then others by name', () => {
  expect(roster.map(({ name }) => name)).toEqual(['林晚舟-鼎新', '顾南', '陈屿', '周岩'])
})

// 3 is a user id.
test.each([
  ['', 4],
  ['晚', 1],
  ['chen', 1],
  [' 3 ', 1],
  ['没有', 0],
])('searching for "%s" finds %i members', (typedName, count) => {
  expect(searchMembers(roster, typedName)).toHaveLength(count)
})

test('a mention has the `uid` of the member, also if the message refers to them by another id', () => {
  const members = readRoster([row(3, '周岩', 'member', { uuid: 77 })])
  for (const id of [3, '3', 77]) expect(createSenderMention(members, { id })).toMatchObject({ id: 3 })
  expect(createSenderMention([], { id: '9', publicName: '陈屿' })).toMatchObject({ id: 9 })
})

// The entry is found as 所有人 and as "all".
test.each([
  ['', true],
  ['所', true],
  ['A', true],
  ['x', false],
])('searching for "%s" finds the entry for all members: %s', (typedName, expected) => {
  expect(matchesEverybody(typedName)).toBe(expected)
})
