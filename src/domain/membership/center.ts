import type { MembershipCenter, MembershipEdition, MembershipRecord } from '@/api/membership'
import { getServerTime } from '@/platform/serverTime'
import { readTime } from '@/ui/formatTime'
import { throwInvalidReply } from './membershipError'

export const editionNames: Readonly<Record<MembershipEdition, string>> = {
  basic: '基础版',
  pro: '专业版',
  flagship: '旗舰版',
}

/** A user's membership, ready to show. */
export interface Membership {
  /** The user has a paid membership. */
  isActive: boolean
  edition?: Exclude<MembershipEdition, 'basic'>
  /** Such as 专业版; empty without a paid membership. */
  label: string
  /** 2027-01-31; empty when unknown. */
  expiryDate: string
  /** The user can give seats of an enterprise membership to others. */
  canAssignSeats: boolean
}

const noMembership = { plan: { edition: 'basic' as MembershipEdition }, expires_at: '' }

export const getDate = (time: string) => /^\d{4}-\d\d-\d\d/.exec(time)?.[0] ?? ''

/** Milliseconds since 1970. An unreadable time becomes 0: it counts as expired. */
export const getEndTime = (time: string) => readTime(time)?.getTime() ?? 0

export const isPaid = (membership?: MembershipRecord) => ['pro', 'flagship'].includes(membership?.plan.edition ?? '')

/** Whether the user is a member. Every screen uses this rule. */
export const isMembershipCenterActive = ({ status, primary }: MembershipCenter) =>
  status === 'active' && isPaid(primary)

export function readMembership(center: MembershipCenter, now = getServerTime()): Membership {
  if (center.status !== 'free' && center.status !== 'active') throwInvalidReply('membership/center', 'status')
  const { plan, expires_at } = isMembershipCenterActive(center) ? center.primary! : noMembership
  const { edition } = plan
  return {
    isActive: edition !== 'basic',
    edition: edition === 'basic' ? undefined : edition,
    label: edition === 'basic' ? '' : editionNames[edition],
    expiryDate: getDate(expires_at),
    canAssignSeats: getActiveEnterpriseOwner(center, now) !== undefined,
  }
}

/** Returns a membership, not a person: the enterprise membership whose seats this user can give to others. */
export function getActiveEnterpriseOwner(
  { status, capabilities, primary, memberships = [] }: MembershipCenter,
  now = getServerTime(),
) {
  if (status !== 'active' || capabilities?.can_manage_members === false) return undefined
  return [primary, ...memberships].find(
    membership =>
      membership?.role === 'enterprise_owner' &&
      membership.subject_type === 'enterprise' &&
      isPaid(membership) &&
      membership.plan.member_seat_count > 0 &&
      getEndTime(membership.expires_at) > now,
  )
}
