import type { MembershipCenter, MembershipEdition, MembershipRecord } from '@/api/membership'
import { getServerTime } from '@/platform/serverTime'
import { readTime } from '@/ui/formatTime'
import { refuseReply } from './check'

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

const noMembership = { plan: { edition: 'basic' as MembershipEdition }, expires_at: '' }

export const dateOf = (time: string) => /^\d{4}-\d\d-\d\d/.exec(time)?.[0] ?? ''

/** In milliseconds; nothing comes after a time that can't be read. */
export const endOf = (time: string) => readTime(time)?.getTime() ?? 0

/** Whether people buy it. */
export const isPaid = (membership?: MembershipRecord) => ['pro', 'flagship'].includes(membership?.plan.edition ?? '')

/** The one rule for whether somebody is a member. */
export const isMembershipCenterActive = ({ status, primary }: MembershipCenter) => status === 'active' && isPaid(primary)

export function readMembership(center: MembershipCenter, now = getServerTime()): Membership {
  if (center.status !== 'free' && center.status !== 'active') refuseReply('membership/center', 'status')
  const { plan: { edition }, expires_at } = isMembershipCenterActive(center) ? center.primary! : noMembership
  return {
    active: edition !== 'basic',
    edition: edition === 'basic' ? undefined : edition,
    label: edition === 'basic' ? '' : editionNames[edition],
    expiryDate: dateOf(expires_at),
    givesSeats: getActiveEnterpriseOwner(center, now) !== undefined,
  }
}

/** The membership whose seats the signed-in person may give, if there is one. */
export function getActiveEnterpriseOwner({ status, capabilities, primary, memberships = [] }: MembershipCenter, now = getServerTime()) {
  if (status !== 'active' || capabilities?.can_manage_members === false) return undefined
  return [primary, ...memberships].find(one => one?.role === 'enterprise_owner' && one.subject_type === 'enterprise'
    && isPaid(one) && one.plan.member_seat_count > 0 && endOf(one.expires_at) > now)
}
