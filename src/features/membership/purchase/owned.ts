import { isRecord, recordOf } from '@/domain/fields'
import { editionNames, isMembershipCenterActive } from '@/domain/membership/center'

/** The edition that somebody has now, in words. */
export function describeVersion(reply: unknown) {
  const center = recordOf(reply, 'data')
  const { edition } = recordOf(recordOf(center, 'primary'), 'plan')
  return (center.status === 'active' && editionNames[edition as keyof typeof editionNames]) || '基础版（免费使用）'
}

/** What somebody has, as a text to compare: whose, which edition, until when. */
export function describeMembership(reply: unknown) {
  if (!isMembershipCenterActive(reply)) return ''
  const { primary, memberships } = (reply as { data: Record<string, unknown> }).data
  return JSON.stringify([primary, ...Array.isArray(memberships) ? memberships as unknown[] : []].filter(isRecord)
    .map(({ subject_type, plan, expires_at }) => [subject_type, isRecord(plan) ? plan.edition : '', expires_at]))
}
