import { expect, test, vi } from 'vitest'
import type { EnterpriseMembersRecord } from '@/api/membership'
import { createEnterpriseSeatService, readCandidate, readSeats } from './seats'

const owner = { subject_type: 'enterprise', role: 'enterprise_owner', principal_uid: 7, plan: { edition: 'pro', member_seat_count: 2 }, expires_at: '2099-09-18 23:59:59' } as const
const member = (member_uid: number) => ({ member_uid, nickname: '顾南', avatar: '', bound_at: '2026-06-18 10:00:00' })
const members = (...uids: number[]) => ({ member_seat_count: 2, used_seat_count: uids.length, members: uids.map(member) })

test('seats are read with what is left of them', () => {
  const seats = readSeats(members(10), owner, Date.parse('2099-09-17T12:00+08:00'))
  expect(seats).toMatchObject({ capacity: 2, free: 1, until: '2099-09-18', daysLeft: 2, holders: [{ id: '10', name: '顾南', since: '2026-06-18' }] })
})

test.each([
  ['seat_counts', { member_seat_count: 5, used_seat_count: 0, members: [] }],
  ['seat_counts', { member_seat_count: 2, used_seat_count: 3, members: [] }],
  ['duplicate_member', members(10, 10)],
])('a list that contradicts itself is refused: %s', (field, answer) => {
  expect(() => readSeats(answer, owner)).toThrow(expect.objectContaining({ field }))
})

test('a whole phone number is refused', () => {
  const user = { uid: 11, nickname: '周岩', avatar: '' }
  expect(readCandidate({ ...user, phone_masked: '135****4417' })).toMatchObject({ id: '11', phone: '135****4417' })
  expect(() => readCandidate({ ...user, phone_masked: '13588204417*' })).toThrow('会员服务数据异常')
})

function office(lists: EnterpriseMembersRecord[], bind = async (): Promise<unknown> => null) {
  const search = vi.fn(async () => ({ data: { uid: 11, nickname: '周岩', avatar: '', phone_masked: '135****4417' } }))
  const next = () => ({ data: lists.length > 1 ? lists.shift()! : lists[0]! })
  const bound = vi.fn(bind)
  const service = createEnterpriseSeatService({ getCenter: async () => ({ data: { status: 'active', primary: owner } }), getMembers: async () => next(), search, bind: bound })
  return { service, search, bound }
}

const yes = () => true

test.each([
  ['135 8820 4417', [members()], '请输入完整成员手机号'],
  ['13588204417', [members(10, 12)], '可分配名额已用完'],
  ['13588204417', [members(11)], '该账号为企业主号或已分配成员'],
])('looking for %j fails', async (phone, lists, words) => {
  const { service, search } = office(lists)
  await expect(service.search(phone, yes)).rejects.toThrow(words)
  expect(search).toHaveBeenCalledTimes(words.startsWith('该账号') ? 1 : 0)
})

test.each([
  ['the list holds them', [members(), members(11)], undefined, undefined, 1],
  ['they had one already', [members(11)], undefined, undefined, 0],
  ['the list is late', [members()], undefined, /^分配已提交/, 1],
  ['the answer was lost, the list holds them', [members(), members(11)], () => Promise.reject('请求失败'), undefined, 1],
  ['nobody knows', [members()], () => Promise.reject('请求失败'), /^分配结果待确认/, 1],
])('a seat is given: %s', async (_, lists, bind, words, times) => {
  const { service, bound } = office(lists, bind)
  const end = await service.assign('11', yes, () => {})
  if (words) expect(end).toMatch(words)
  else expect(end).toBeUndefined()
  expect(bound).toHaveBeenCalledTimes(times)
})
