import type { MembershipEdition, MembershipSubject } from '@/api/membership'
import { isRecord, recordOf } from '@/domain/fields'
import { dateOf, editionNames, isMembershipCenterActive } from '@/domain/membership/center'

/** The edition that somebody has now, in words. */
export function describeVersion(reply: unknown) {
  const center = recordOf(reply, 'data')
  const { edition } = recordOf(recordOf(center, 'primary'), 'plan')
  return (center.status === 'active' && editionNames[edition as keyof typeof editionNames]) || '基础版（免费使用）'
}

function findOwned(reply: unknown, subject: MembershipSubject) {
  if (!isMembershipCenterActive(reply)) return
  const { primary, memberships } = recordOf(reply, 'data')
  const membership = [primary, ...Array.isArray(memberships) ? memberships as unknown[] : []].filter(isRecord).find(({ subject_type }) => subject_type === subject)
  const { edition } = recordOf(membership, 'plan')
  return edition === 'pro' || edition === 'flagship' ? { edition, until: dateOf(membership!.expires_at) } as const : undefined
}

export const isStepDown = (reply: unknown, subject: MembershipSubject, edition: MembershipEdition) =>
  edition === 'pro' && findOwned(reply, subject)?.edition === 'flagship'

/** What ends, or may, when somebody buys this edition: nothing for who has none yet, or prolongs the same. */
export function describeLoss(reply: unknown, subject: MembershipSubject, edition: MembershipEdition) {
  const owned = findOwned(reply, subject)
  if (!owned || owned.edition === edition) return ''
  const name = editionNames[owned.edition]
  return `您的${name}会员有效期至${owned.until.replaceAll('-', '.')}。开通${editionNames[edition]}后，${name}会立即结束，剩余时间可能不再保留。还要继续吗？`
}
