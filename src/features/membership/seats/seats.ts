import type { MembershipRecord } from '@/api/membership'
import { checkAnswer, MembershipClientError, optionalText } from '@/domain/membership/check'
import { dateOf, endOf, getActiveEnterpriseOwner } from '@/domain/membership/center'
import { getServerTime } from '@/platform/serverTime'

/** Somebody who has a seat, or could get one. */
interface Person {
  id: string
  name: string
  avatar: string
}

interface SeatHolder extends Person {
  /** 2026-06-18, or -- */
  since: string
}

/** The seats of one's enterprise. */
export interface Seats {
  edition: 'pro' | 'flagship'
  /** Who gives them. */
  ownerId: string
  /** 2026-09-18, or -- */
  until: string
  daysLeft: number
  capacity: number
  free: number
  holders: SeatHolder[]
}

export interface Candidate extends Person {
  /** 137****3316 */
  phone: string
}

const NO_DATE = '--'
const DAY = 86_400_000

export const rules = ['企业会员可分配个人名额给企业内成员或员工', '被分配成员需使用手机号注册/登录平台', '名额一经分配后不可自行收回', '分配后的成员可享受对应会员权益']

export function readSeats(reply: unknown, owner: MembershipRecord, now = getServerTime()): Seats {
  const { data, record, whole, id, text, fail } = checkAnswer('membership/enterprise/members')
  const seats = record(data(reply), 'data')
  const capacity = whole(seats.member_seat_count, 'member_seat_count', 0)
  const used = whole(seats.used_seat_count, 'used_seat_count', 0)
  if (capacity !== owner.plan.member_seat_count || used > capacity || !Array.isArray(seats.members)) fail('seat_counts')
  const holders = (seats.members as unknown[]).map((one): SeatHolder => {
    const member = record(one, 'member')
    return {
      id: id(member.member_uid, 'member_uid'),
      name: text(member.nickname, 'nickname'),
      avatar: optionalText(member.avatar),
      since: dateOf(text(member.bound_at, 'bound_at')) || NO_DATE,
    }
  })
  if (new Set(holders.map(holder => holder.id)).size < holders.length) fail('duplicate_member')
  return {
    edition: owner.plan.edition as Seats['edition'],
    ownerId: String(owner.principal_uid),
    until: dateOf(owner.expires_at) || NO_DATE,
    daysLeft: Math.max(0, Math.ceil((endOf(owner.expires_at) - now) / DAY)),
    capacity,
    free: capacity - used,
    holders,
  }
}

/** A whole phone number is refused: nobody may see more than they typed. */
export function readCandidate(reply: unknown): Candidate {
  const { data, record, id, text, fail } = checkAnswer('membership/enterprise/user/search')
  const user = record(data(reply), 'data')
  const phone = text(optionalText(user.phone_masked) || user.phone, 'phone_masked')
  if (!phone.includes('*') || /\d{11}/.test(phone)) fail('phone_masked')
  return { id: id(user.uid, 'uid'), name: text(user.nickname, 'nickname'), avatar: optionalText(user.avatar), phone }
}

interface Server {
  getCenter: () => Promise<unknown>
  getMembers: () => Promise<unknown>
  search: (phone: string) => Promise<unknown>
  bind: (memberId: string) => Promise<unknown>
}

/** Whether the page and the login that asked are still there. */
type IsWanted = () => boolean

const error = (code: string, message: string) => new MembershipClientError(code, message)

const noSeats = () => error('SEATS_FULL', '可分配名额已用完')

/** Gives seats by what the server says at that moment: nothing is sent that can't be right. */
export function createEnterpriseSeatService({ getCenter, getMembers, search, bind }: Server) {
  function check(isWanted: IsWanted) {
    if (!isWanted()) throw error('MEMBERSHIP_STALE_AUTH_SESSION', '页面或账号已变化，请重新加载')
  }

  async function load(isWanted: IsWanted = () => true) {
    const center = await getCenter()
    check(isWanted)
    const owner = getActiveEnterpriseOwner(center)
    if (!owner) throw error('ENTERPRISE_MEMBERSHIP_REQUIRED', '开通有效企业会员后才可管理和分配名额')
    const members = await getMembers()
    check(isWanted)
    return readSeats(members, owner)
  }

  return {
    load,

    async search(typed: string, isWanted: IsWanted) {
      const phone = typed.trim()
      if (!phone || /\s/.test(phone)) throw error('PHONE_REQUIRED', '请输入完整成员手机号')
      const { free, ownerId, holders } = await load(isWanted)
      if (free < 1) throw noSeats()
      const reply = await search(phone)
      check(isWanted)
      const candidate = readCandidate(reply)
      if (candidate.id === ownerId || holders.some(({ id }) => id === candidate.id)) throw error('MEMBER_ALREADY_ASSIGNED', '该账号为企业主号或已分配成员')
      return candidate
    },

    /**
     * Only a list that holds the member confirms it. Answers the words for an end that isn't known yet, and nothing for a
     * good one. `onSend` hears of it just before the request goes out: from then on it may have happened.
     */
    async assign(id: string, isWanted: IsWanted, onSend: () => void): Promise<string | undefined> {
      const before = await load(isWanted)
      if (before.holders.some(holder => holder.id === id)) return undefined
      if (id === before.ownerId) throw error('OWNER_NOT_ASSIGNABLE', '不能向企业主号分配名额')
      if (before.free < 1) throw noSeats()

      onSend()
      const { data } = checkAnswer('membership/enterprise/members')
      const isSent = await bind(id).then(data).then(() => true, () => false)
      check(isWanted)
      const after = await load(isWanted).catch(() => check(isWanted))
      if (after?.holders.some(holder => holder.id === id)) return undefined
      return isSent && after ? '分配已提交，正在等待成员列表同步，请重新加载确认' : '分配结果待确认，请重新加载核实，请勿重复提交'
    },
  }
}
