import type { MembershipEdition, MembershipRecord } from '@/api/membership'
import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import { readTime } from '@/ui/formatTime'
import { checkAnswer, optionalText } from './check'

export const editionNames: Readonly<Record<MembershipEdition, string>> = { basic: '基础版', pro: '专业版', flagship: '旗舰版' }

/** What screens show of somebody's membership. */
export interface Membership {
  /** They have one that is paid for. */
  active: boolean
  edition?: Exclude<MembershipEdition, 'basic'>
  /** 专业版 */
  label: string
  /** 2027-01-31; empty when it isn't known. */
  expiryDate: string
  /** They give seats of their enterprise's membership to others. */
  givesSeats: boolean
}

const { record, data, fail } = checkAnswer('membership/center')

export const dateOf = (time: unknown) => /^\d{4}-\d\d-\d\d/.exec(optionalText(time))?.[0] ?? ''

/** In milliseconds; nothing comes after a time that can't be read. */
export const endOf = (time: unknown) => readTime(time)?.getTime() ?? 0

/** The primary membership, if it is one that people buy. */
function findPaid(center: Fields) {
  const { status, primary } = center
  const plan = isRecord(primary) ? primary.plan : undefined
  const edition = isRecord(plan) ? optionalText(plan.edition) : ''
  return status === 'active' && (edition === 'pro' || edition === 'flagship') ? { edition, ends: (primary as Fields).expires_at } as const : undefined
}

/** What can't be read tells nothing. */
const centerIn = (reply: unknown): Fields => isRecord(reply) && reply.status === 200 && isRecord(reply.data) ? reply.data : {}

/** The one rule for whether somebody is a member. */
export const isMembershipCenterActive = (reply: unknown) => findPaid(centerIn(reply)) !== undefined

export function readMembership(reply: unknown, now = getServerTime()): Membership {
  const center = record(data(reply), 'data')
  if (center.status !== 'free' && center.status !== 'active') fail('status')
  const paid = findPaid(center)
  return {
    active: paid !== undefined,
    edition: paid?.edition,
    label: paid ? editionNames[paid.edition] : '',
    expiryDate: dateOf(paid?.ends),
    givesSeats: getActiveEnterpriseOwner(reply, now) !== undefined,
  }
}

/** The membership whose seats the signed-in person may give, if there is one. */
export function getActiveEnterpriseOwner(reply: unknown, now = getServerTime()) {
  const { status, capabilities, primary, memberships } = centerIn(reply)
  if (status !== 'active' || (isRecord(capabilities) && capabilities.can_manage_members === false)) return undefined
  return [primary, ...Array.isArray(memberships) ? memberships as unknown[] : []].find((one): one is MembershipRecord =>
    isRecord(one) && one.role === 'enterprise_owner' && one.subject_type === 'enterprise'
    && isRecord(one.plan) && (one.plan.edition === 'pro' || one.plan.edition === 'flagship')
    && Number(one.plan.member_seat_count) > 0 && endOf(one.expires_at) > now)
}
