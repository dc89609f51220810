import type { MembershipCenter, MembershipEdition, MembershipSubject } from '@/api/membership'
import { dateOf, editionNames, isMembershipCenterActive, isPaid } from '@/domain/membership/center'

/** Name of the user's current edition. */
export const describeVersion = (center?: MembershipCenter) =>
  (center?.status === 'active' && center.primary && editionNames[center.primary.plan.edition]) || '基础版（免费使用）'

function findOwned(center: MembershipCenter | undefined, subject: MembershipSubject) {
  if (!center || !isMembershipCenterActive(center)) return
  const membership = [center.primary!, ...center.memberships ?? []].find(({ subject_type }) => subject_type === subject)
  return isPaid(membership) ? membership : undefined
}

export const isStepDown = (center: MembershipCenter | undefined, subject: MembershipSubject, edition: MembershipEdition) =>
  edition === 'pro' && findOwned(center, subject)?.plan.edition === 'flagship'

/** Describes what the user loses by buying this edition. Empty for a first purchase or a renewal. */
export function describeLoss(center: MembershipCenter | undefined, subject: MembershipSubject, edition: MembershipEdition) {
  const owned = findOwned(center, subject)
  if (!owned || owned.plan.edition === edition) return ''
  const name = editionNames[owned.plan.edition]
  return `您的${name}会员有效期至${dateOf(owned.expires_at).replaceAll('-', '.')}。开通${editionNames[edition]}后，${name}会立即结束，剩余时间可能不再保留。还要继续吗？`
}
