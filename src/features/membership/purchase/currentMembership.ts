import type { MembershipCenter, MembershipEdition, MembershipSubject } from '@/api/membership'
import { getDate, editionNames, isMembershipCenterActive, isPaid } from '@/domain/membership/center'

/** Name of the user's current edition, which can also be the free one. */
export const describeCurrentEdition = (center?: MembershipCenter) =>
  (center?.status === 'active' && center.primary && editionNames[center.primary.plan.edition]) || '基础版（免费使用）'

/** The user's paid membership, personal or enterprise. */
function findMembership(center: MembershipCenter | undefined, subject: MembershipSubject) {
  if (!center || !isMembershipCenterActive(center)) return
  const membership = [center.primary!, ...(center.memberships ?? [])].find(
    ({ subject_type }) => subject_type === subject,
  )
  return isPaid(membership) ? membership : undefined
}

/** Whether two replies describe the same memberships. */
export function hasSameMemberships(one?: MembershipCenter, other?: MembershipCenter) {
  const toText = (center?: MembershipCenter) => {
    const memberships = [center?.primary, ...(center?.memberships ?? [])]
    return JSON.stringify(
      memberships.map(record => record && [record.subject_type, record.plan.edition, record.expires_at]),
    )
  }
  return toText(one) === toText(other)
}

export const isDowngrade = (
  center: MembershipCenter | undefined,
  subject: MembershipSubject,
  edition: MembershipEdition,
) => edition === 'pro' && findMembership(center, subject)?.plan.edition === 'flagship'

/** Warns that buying this edition ends the current one. Empty for a first purchase or a renewal. */
export function getReplacementWarning(
  center: MembershipCenter | undefined,
  subject: MembershipSubject,
  edition: MembershipEdition,
) {
  const current = findMembership(center, subject)
  if (!current || current.plan.edition === edition) return ''
  const currentName = editionNames[current.plan.edition]
  return `您的${currentName}会员有效期至${getDate(current.expires_at).replaceAll('-', '.')}。开通${editionNames[edition]}后，${currentName}会立即结束，剩余时间可能不再保留。还要继续吗？`
}
