import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatGroupDisplayName, readGroup, readOwnNames } from './group'
import { overrideGroupNickname, overrideGroupRemark } from './groupNameOverrides'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const record: object = {
  group_id: 7,
  group_name: '算力群',
  group_intro: '来了就是朋友',
  group_remark: '旧备注', // the one in `member_info` counts instead, although it is empty
  member_count: 35,
  join_type: 2,
  admin_can_at_all: 1,
  is_member: 1,
  tags: [{ tag_name: '拼单' }],
  member_info: { role: 'admin', group_remark: '', nickname: '老何', join_time: 1_767_000_000 },
}

test('keeps previous values for fields that are missing in a record, but not for an empty text or a missing right', () => {
  const group = readGroup(record)
  expect(group).toMatchObject({
    remark: '',
    nickname: '老何',
    memberCount: 35,
    joinedAt: 1_767_000_000_000,
    isMember: true,
    role: 'admin',
    canAdminsMentionAll: true,
  })
  // A group always has a name, so an empty one counts as missing.
  expect(readGroup({ group_id: 7, group_name: '', group_intro: '', can_at_all: true }, group)).toEqual({
    ...group,
    intro: '',
    canAdminsMentionAll: false,
    canMentionAll: true,
  })
})

test('a removed member has no role', () => {
  expect(readGroup({ group_id: 7, is_member: 0, can_at_all: true }, readGroup(record))).toMatchObject({
    isMember: false,
    role: '',
    canMentionAll: false,
  })
})

test("a saved remark or nickname overrides the server's for ten minutes", () => {
  overrideGroupRemark(7, { groupRemark: '卡时群', groupName: '算力群' }) // the name is for the list of conversations
  overrideGroupNickname(7, '')
  vi.advanceTimersByTime(600_000)
  expect(readGroup(record)).toMatchObject({ remark: '卡时群', nickname: '' })
  expect(readOwnNames(record)).toEqual({ remark: '', nickname: '老何' }) // for the form that changes them
  expect(readGroup({ ...record, group_id: 8 })).toMatchObject({ remark: '', nickname: '老何' })
  vi.advanceTimersByTime(1)
  expect(readGroup(record)).toMatchObject({ remark: '', nickname: '老何' })
})

test.each([
  ['甲', '乙', '甲（乙）'],
  ['  ', '乙', '乙'],
  ['甲', undefined, '甲'],
  [null, '', 'Orvane'], // the app's name
])('remark %j and name %j are shown as %s', (groupRemark, groupName, text) => {
  expect(formatGroupDisplayName({ groupRemark, groupName })).toBe(text)
})
