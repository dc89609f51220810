import { expect, test, vi } from 'vitest'
import type { GroupMemberRows } from '@/api/groups'
import { fetchAllGroupMembers, readMembers } from './members'

/** A page of members with consecutive ids. Without a `count` in `fields`, the server doesn't report a total. */
const createPage = (firstId: number, size: number, fields = {}) => ({
  list: Array.from({ length: size }, (_, index) => ({ id: firstId + index, role: 'member' })),
  count: 0,
  ...fields,
})
const loadMembers = (pages: object[]) => {
  const fetchPage = vi.fn(async (_group: unknown, pageNumber: number) => ({
    status: 200,
    data: (pages[pageNumber - 1] ?? createPage(0, 0)) as GroupMemberRows,
  }))
  return { fetchPage, members: fetchAllGroupMembers({ groupId: 7, fetchPage, pageSize: 30, maxPages: 4 }) }
}

test.each([
  ['a list that ends with an empty page', [createPage(1, 30)], 30, 2],
  ['a total count', [createPage(1, 30, { count: 30 })], 30, 1],
  ['the number of the last page', [createPage(1, 30, { last_page: 2 }), createPage(31, 5, { last_page: 2 })], 35, 2],
  ['an empty list', [], 0, 1],
])('loads all members from %s', async (_case, pages, memberCount, requestCount) => {
  const { fetchPage, members } = loadMembers(pages)
  expect(await members).toHaveLength(memberCount)
  expect(fetchPage).toHaveBeenCalledTimes(requestCount)
})

test('refuses repeated pages, too many pages and a missing group id', async () => {
  await expect(loadMembers([createPage(1, 30), createPage(1, 30)]).members).rejects.toThrow('群成员分页数据异常')
  await expect(loadMembers([1, 31, 61, 91].map(firstId => createPage(firstId, 30))).members).rejects.toThrow(
    '群成员数量过多',
  )
  await expect(fetchAllGroupMembers({ groupId: '', fetchPage: vi.fn() })).rejects.toThrow('群信息不完整')
})

test('sorts members by role, and reads their names, ids and mutes', () => {
  const members = readMembers([
    { user_id: 4, role: 'guest' as never },
    { user_id: 3, role: 'member', nickname: null, user: { uid: 3, uuid: 33, nickname: '顾南', avatar: 'a.png' } },
    {
      user_id: 2,
      role: 'member',
      nickname: '顾总',
      user: { uid: 2, nickname: '顾南', avatar: '' },
      muted_until: '2999-01-01 00:00:00',
    },
    { role: 'admin', nickname: '陈屿', user: { uid: 5, remark_name: '陈工', nickname: '屿', avatar: '' }, is_muted: 1 },
    { role: 'owner' },
  ])
  expect(members).toMatchObject([
    { name: '群员', role: 'owner', uid: undefined },
    { uid: 5, name: '陈工', publicName: '陈屿', isMuted: true }, // the viewer's own name for this user is private
    { name: '顾南', profileId: 33, avatar: 'a.png', isMuted: false },
    { name: '顾总', uid: 2, isMuted: true },
    { name: '用户4', role: '' },
  ])
})
