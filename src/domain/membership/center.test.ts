import { expect, test } from 'vitest'
import type { MembershipCenter, MembershipRecord } from '@/api/membership'
import { getActiveEnterpriseOwner, isMembershipCenterActive, readMembership } from './center'

const NOW = Date.parse('2026-06-18T09:00:00')
const own = (edition: string, more: object = {}) =>
  ({ subject_type: 'enterprise', role: 'enterprise_owner', principal_uid: 7, plan: { edition, member_seat_count: 2 }, expires_at: '2026-09-18 23:59:59', ...more }) as MembershipRecord

test.each<[string, MembershipCenter, boolean]>([
  ['a free account', { status: 'free' }, false],
  ['an edition that people buy', { status: 'active', primary: own('pro') }, true],
  ['the edition that everybody has', { status: 'active', primary: own('basic') }, false],
  ['an active account without a membership', { status: 'active' }, false],
])('%s', (_, center, isActive) => {
  expect(isMembershipCenterActive(center)).toBe(isActive)
})

test('what people read of a membership; a state that nobody knows is a failure', () => {
  expect(readMembership({ status: 'active', primary: own('flagship') }, NOW)).toEqual({ active: true, edition: 'flagship', label: '旗舰版', expiryDate: '2026-09-18', givesSeats: true })
  expect(readMembership({ status: 'free' }, NOW)).toMatchObject({ active: false, label: '', expiryDate: '', givesSeats: false })
  expect(() => readMembership({ status: 'expired' as never })).toThrow('会员服务数据异常，请稍后重试')
})

test.each([
  ['the second of several memberships', { primary: own('pro', { subject_type: 'personal', role: 'owner' }), memberships: [own('pro')] }, true],
  ['no right to manage', { primary: own('pro'), capabilities: { can_manage_members: false } }, false],
  ['no seats', { primary: own('pro', { plan: { edition: 'pro', member_seat_count: 0 } }) }, false],
  ['over since yesterday', { primary: own('pro', { expires_at: '2026-06-17 23:59:59' }) }, false],
  ['a seat that somebody else gave', { primary: own('pro', { role: 'enterprise_member' }) }, false],
])('who may give seats: %s', (_, center, may) => {
  expect(Boolean(getActiveEnterpriseOwner({ status: 'active', ...center }, NOW))).toBe(may)
})
