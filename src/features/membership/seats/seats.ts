import type {
  EnterpriseCandidateRecord,
  EnterpriseMembersRecord,
  MembershipCenter,
  MembershipRecord,
} from '@/api/membership'
import { normalizeMobile } from '@/api/mobile'
import { getDate, getEndTime, getActiveEnterpriseOwner } from '@/domain/membership/center'
import { MembershipClientError, throwInvalidReply } from '@/domain/membership/membershipError'
import { getServerTime } from '@/platform/serverTime'
import { isRefusal } from '@/session/errors'

/** A user with a seat, or one who could get one. */
interface SeatUser {
  id: string
  name: string
  avatar: string
}

interface SeatHolder extends SeatUser {
  /** 2026-06-18, or -- if unknown. */
  assignedDate: string
}

/** The seats of the user's enterprise membership. */
export interface Seats {
  edition: 'pro' | 'flagship'
  /** The user who assigns the seats. */
  ownerId: string
  /** 2026-09-18, or -- if unknown. */
  expiryDate: string
  daysLeft: number
  capacity: number
  freeCount: number
  holders: SeatHolder[]
}

export interface Candidate extends SeatUser {
  /** Masked: 137****3316 */
  phone: string
}

const NO_DATE = '--'
const DAY = 86_400_000

export const assignmentRules = [
  '企业会员可分配个人名额给企业内成员或员工',
  '被分配成员需使用手机号注册/登录平台',
  '名额一经分配后不可自行收回',
  '分配后的成员可享受对应会员权益',
]

/** Throws if the server's counts contradict each other, or if it lists a member twice. */
export function readSeats(
  { member_seat_count: capacity, used_seat_count: used, members }: EnterpriseMembersRecord,
  membership: MembershipRecord,
  now = getServerTime(),
): Seats {
  const throwInvalid = (field: string) => throwInvalidReply('membership/enterprise/members', field)
  if (capacity !== membership.plan.member_seat_count || !(used <= capacity)) throwInvalid('seat_counts')
  if (new Set(members.map(({ member_uid }) => String(member_uid))).size < members.length)
    throwInvalid('duplicate_member')
  return {
    edition: membership.plan.edition as Seats['edition'],
    ownerId: String(membership.principal_uid),
    expiryDate: getDate(membership.expires_at) || NO_DATE,
    daysLeft: Math.max(0, Math.ceil((getEndTime(membership.expires_at) - now) / DAY)),
    capacity,
    freeCount: capacity - used,
    holders: members.map(({ member_uid, nickname, avatar, bound_at }) => ({
      id: String(member_uid),
      name: nickname || '未命名用户',
      avatar,
      assignedDate: getDate(bound_at) || NO_DATE,
    })),
  }
}

/** Throws if the phone number isn't masked, because it must not be shown. */
export function readCandidate({ uid, nickname, avatar, phone_masked: phone }: EnterpriseCandidateRecord): Candidate {
  const throwInvalid = (field: string) => throwInvalidReply('membership/enterprise/user/search', field)
  if (!phone.includes('*') || /\d{11}/.test(phone)) throwInvalid('phone_masked')
  if (!(Number(uid) > 0)) throwInvalid('uid')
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
type IsCurrent = () => boolean

const createError = (code: string, message: string) => new MembershipClientError(code, message)

const createNoSeatsError = () => createError('SEATS_FULL', '可分配名额已用完')

/** Assigns seats. Each step first loads the current seats, so that no invalid request is sent. */
export function createEnterpriseSeatService({ getCenter, getMembers, search, bind }: Server) {
  function throwIfOutdated(isCurrent: IsCurrent) {
    if (!isCurrent()) throw createError('MEMBERSHIP_STALE_AUTH_SESSION', '页面或账号已变化，请重新加载')
  }

  async function load(isCurrent: IsCurrent = () => true) {
    const { data: center } = await getCenter()
    throwIfOutdated(isCurrent)
    const membership = getActiveEnterpriseOwner(center)
    if (!membership) throw createError('ENTERPRISE_MEMBERSHIP_REQUIRED', '开通有效企业会员后才可管理和分配名额')
    const { data: members } = await getMembers()
    throwIfOutdated(isCurrent)
    return readSeats(members, membership)
  }

  return {
    load,

    async search(typed: string, isCurrent: IsCurrent) {
      const phone = normalizeMobile(typed).trim()
      if (!phone || /\s/.test(phone)) throw createError('PHONE_REQUIRED', '请输入完整成员手机号')
      const { freeCount, ownerId, holders } = await load(isCurrent)
      if (freeCount < 1) throw createNoSeatsError()
      const { data } = await search(phone)
      throwIfOutdated(isCurrent)
      const candidate = readCandidate(data)
      if (candidate.id === ownerId || holders.some(({ id }) => id === candidate.id))
        throw createError('MEMBER_ALREADY_ASSIGNED', '该账号为企业主号或已分配成员')
      return candidate
    },

    /**
     * Only the list of members confirms an assignment. Returns undefined if it is confirmed, or else a text about the
     * unknown outcome. `onSend` runs just before the request: from then on, the seat may be assigned. Throws the
     * server's refusal.
     */
    async assign(id: string, isCurrent: IsCurrent, onSend: () => void): Promise<string | undefined> {
      const hasSeat = ({ holders }: Seats) => holders.some(holder => holder.id === id)
      const seats = await load(isCurrent)
      if (hasSeat(seats)) return undefined
      if (id === seats.ownerId) throw createError('OWNER_NOT_ASSIGNABLE', '不能向企业主号分配名额')
      if (seats.freeCount < 1) throw createNoSeatsError()

      onSend()
      let refusal: unknown
      const isAccepted = await bind(id).then(
        () => true,
        (error: unknown) => {
          if (isRefusal(error)) refusal = error
          return false
        },
      )
      throwIfOutdated(isCurrent)
      const newSeats = await load(isCurrent).catch(() => undefined)
      throwIfOutdated(isCurrent)
      if (newSeats && hasSeat(newSeats)) return undefined
      if (refusal) throw refusal
      return isAccepted && newSeats
        ? '分配已提交，正在等待成员列表同步，请重新加载确认'
        : '分配结果待确认，请重新加载核实，请勿重复提交'
    },
  }
}
