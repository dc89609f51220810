import { expect, test, vi } from 'vitest'
import type { EnterpriseMembersRecord } from '@/api/membership'
import { createEnterpriseSeatService, readCandidate, readSeats } from './seats'

const membership = {
  subject_type: 'enterprise',
  role: 'enterprise_owner',
  principal_uid: 7,
  plan: { edition: 'pro', member_seat_count: 2 },
  expires_at: '2099-09-18 23:59:59',
} as const
const member = (member_uid: number) => ({ member_uid, nickname: '顾南', avatar: '', bound_at: '2026-06-18 10:00:00' })
const members = (...uids: number[]) => ({
  member_seat_count: 2,
  used_seat_count: uids.length,
  members: uids.map(member),
})

test('reads the seats, their holders and the remaining days', () => {
  const seats = readSeats(members(10), membership, Date.parse('2099-09-17T12:00+08:00'))
  expect(seats).toMatchObject({
    capacity: 2,
    freeCount: 1,
    expiryDate: '2099-09-18',
    daysLeft: 2,
    holders: [{ id: '10', name: '顾南', assignedDate: '2026-06-18' }],
  })
})

test.each([
  ['seat_counts', { member_seat_count: 5, used_seat_count: 0, members: [] }], // the plan has two seats
  ['seat_counts', { member_seat_count: 2, used_seat_count: 3, members: [] }],
  ['duplicate_member', members(10, 10)],
])('throws for a contradictory list: %s', (field, reply) => {
  expect(() => readSeats(reply, membership)).toThrow(expect.objectContaining({ field }))
})

test('throws for an unmasked phone number', () => {
  const user = { uid: 11, nickname: '周岩', avatar: '' }
  expect(readCandidate({ ...user, phone_masked: '135****4417' })).toMatchObject({ id: '11', phone: '135****4417' })
  expect(() => readCandidate({ ...user, phone_masked: '13588204417*' })).toThrow('会员服务数据异常')
})

/** A service whose server returns these lists of members, one after another. The last one repeats. */
function createService(lists: EnterpriseMembersRecord[], bind = async (): Promise<unknown> => null) {
  const search = vi.fn(async () => ({ data: { uid: 11, nickname: '周岩', avatar: '', phone_masked: '135****4417' } }))
  const getNextList = () => ({ data: lists.length > 1 ? lists.shift()! : lists[0]! })
  const bindMember = vi.fn(bind)
  const service = createEnterpriseSeatService({
    getCenter: async () => ({ data: { status: 'active', primary: membership } }),
    getMembers: async () => getNextList(),
    search,
    bind: bindMember,
  })
  return { service, search, bindMember }
}

/** The user hasn't left the page or signed in as somebody else. */
const isCurrent = () => true

test.each([
  ['135 8820', [members()], '请输入完整成员手机号', 0],
  ['13588204417', [members(10, 12)], '可分配名额已用完', 0],
  ['+86 135-8820-4417', [members(11)], '该账号为企业主号或已分配成员', 1], // the search finds user 11
])('refuses the search for %j', async (phone, lists, errorText, requestCount) => {
  const { service, search } = createService(lists)
  await expect(service.search(phone, isCurrent)).rejects.toThrow(errorText)
  expect(search).toHaveBeenCalledTimes(requestCount)
})

test.each([
  ['the list confirms it', [members(), members(11)], undefined, undefined, 1],
  ['the user has a seat already', [members(11)], undefined, undefined, 0],
  ["the list doesn't confirm it yet", [members()], undefined, /^分配已提交/, 1],
  ['the reply is lost, the list confirms it', [members(), members(11)], () => Promise.reject('请求失败'), undefined, 1],
  ['the outcome is unknown', [members()], () => Promise.reject('请求失败'), /^分配结果待确认/, 1],
])('assigns a seat: %s', async (_, lists, bind, expectedMessage, requestCount) => {
  const { service, bindMember } = createService(lists, bind)
  const onSend = () => {}
  const message = await service.assign('11', isCurrent, onSend)
  if (expectedMessage) expect(message).toMatch(expectedMessage)
  else expect(message).toBeUndefined()
  expect(bindMember).toHaveBeenCalledTimes(requestCount)
})

test("throws the server's refusal to assign a seat, unless the list shows that the user has one", async () => {
  const refusal = { status: 400, message: '该成员尚未注册' }
  const assign = (...lists: EnterpriseMembersRecord[]) =>
    createService(lists, () => Promise.reject(refusal)).service.assign('11', isCurrent, () => {})
  await expect(assign(members())).rejects.toBe(refusal)
  expect(await assign(members(), members(11))).toBeUndefined()
})
