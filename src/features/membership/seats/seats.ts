import type { EnterpriseCandidateRecord, EnterpriseMembersRecord, MembershipCenter, MembershipRecord } from '@/api/membership'
import { MembershipClientError, refuseReply } from '@/domain/membership/check'
import { dateOf, endOf, getActiveEnterpriseOwner } from '@/domain/membership/center'
import { getServerTime } from '@/platform/serverTime'

/** A user with a seat, or one who could get one. */
interface Person {
  id: string
  name: string
  avatar: string
}

interface SeatHolder extends Person {
  /** 2026-06-18, or -- if unknown. */
  since: string
}

/** The seats of the user's enterprise membership. */
export interface Seats {
  edition: 'pro' | 'flagship'
  /** The user who assigns the seats. */
  ownerId: string
  /** 2026-09-18, or -- if unknown. */
  until: string
  daysLeft: number
  capacity: number
  free: number
  holders: SeatHolder[]
}

export interface Candidate extends Person {
  /** Masked: 137****3316 */
  phone: string
}

const NO_DATE = '--'
const DAY = 86_400_000

export const rules = ['企业会员可分配个人名额给企业内成员或员工', '被分配成员需使用手机号注册/登录平台', '名额一经分配后不可自行收回', '分配后的成员可享受对应会员权益']

/** Throws if the server's counts contradict each other. */
export function readSeats({ member_seat_count: capacity, used_seat_count: used, members }: EnterpriseMembersRecord, owner: MembershipRecord, now = getServerTime()): Seats {
  const refuse = (field: string) => refuseReply('membership/enterprise/members', field)
  if (capacity !== owner.plan.member_seat_count || !(used <= capacity)) refuse('seat_counts')
  if (new Set(members.map(({ member_uid }) => String(member_uid))).size < members.length) refuse('duplicate_member')
  return {
    edition: owner.plan.edition as Seats['edition'],
    ownerId: String(owner.principal_uid),
    until: dateOf(owner.expires_at) || NO_DATE,
    daysLeft: Math.max(0, Math.ceil((endOf(owner.expires_at) - now) / DAY)),
    capacity,
    free: capacity - used,
    holders: members.map(({ member_uid, nickname, avatar, bound_at }) => ({ id: String(member_uid), name: nickname || '未命名用户', avatar, since: dateOf(bound_at) || NO_DATE })),
  }
}

/** Throws if the phone number isn't masked: it must not be shown. */
export function readCandidate({ uid, nickname, avatar, phone_masked: phone }: EnterpriseCandidateRecord): Candidate {
  const refuse = (field: string) => refuseReply('membership/enterprise/user/search', field)
  if (!phone.includes('*') || /\d{11}/.test(phone)) refuse('phone_masked')
  if (!(Number(uid) > 0)) refuse('uid')
  return { id: String(uid), name: nickname || '未命名用户', avatar, phone }
}

type Reply<Data> = Promise<{ data: Data }>

interface Server {
  getCenter: () => Reply<MembershipCenter>
  getMembers: () => Reply<EnterpriseMembersRecord>
  search: (phone: string) => Reply<EnterpriseCandidateRecord>
  bind: (memberId: string) => Promise<unknown>
}

/** Whether the page is still open, with the same login. */
type IsWanted = () => boolean

const error = (code: string, message: string) => new MembershipClientError(code, message)

const noSeats = () => error('SEATS_FULL', '可分配名额已用完')

/** Assigns seats. Each step first reads the current state from the server, so that no invalid request is sent. */
export function createEnterpriseSeatService({ getCenter, getMembers, search, bind }: Server) {
  function check(isWanted: IsWanted) {
    if (!isWanted()) throw error('MEMBERSHIP_STALE_AUTH_SESSION', '页面或账号已变化，请重新加载')
  }

  async function load(isWanted: IsWanted = () => true) {
    const { data: center } = await getCenter()
    check(isWanted)
    const owner = getActiveEnterpriseOwner(center)
    if (!owner) throw error('ENTERPRISE_MEMBERSHIP_REQUIRED', '开通有效企业会员后才可管理和分配名额')
    const { data: members } = await getMembers()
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
      const { data } = await search(phone)
      check(isWanted)
      const candidate = readCandidate(data)
      if (candidate.id === ownerId || holders.some(({ id }) => id === candidate.id)) throw error('MEMBER_ALREADY_ASSIGNED', '该账号为企业主号或已分配成员')
      return candidate
    },

    /**
     * Only the list of members confirms an assignment. Returns undefined if it is confirmed, or else a text about the
     * unknown outcome. `onSend` runs just before the request: from then on, the seat may be assigned.
     */
    async assign(id: string, isWanted: IsWanted, onSend: () => void): Promise<string | undefined> {
      const before = await load(isWanted)
      if (before.holders.some(holder => holder.id === id)) return undefined
      if (id === before.ownerId) throw error('OWNER_NOT_ASSIGNABLE', '不能向企业主号分配名额')
      if (before.free < 1) throw noSeats()

      onSend()
      const isSent = await bind(id).then(() => true, () => false)
      check(isWanted)
      const after = await load(isWanted).catch(() => check(isWanted))
      if (after?.holders.some(holder => holder.id === id)) return undefined
      return isSent && after ? '分配已提交，正在等待成员列表同步，请重新加载确认' : '分配结果待确认，请重新加载核实，请勿重复提交'
    },
  }
}
