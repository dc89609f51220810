import { expect, test } from 'vitest'
import type { MembershipCenter, MembershipRecord } from '@/api/membership'
import { getActiveEnterpriseOwner, isMembershipCenterActive, readMembership } from './center'

const NOW = Date.parse('2026-06-18T09:00:00')
const createMembership = (edition: string, fields: object = {}) =>
  ({
    subject_type: 'enterprise',
    role: 'enterprise_owner',
    principal_uid: 7,
    plan: { edition, member_seat_count: 2 },
    expires_at: '2026-09-18 23:59:59',
    ...fields,
  }) as MembershipRecord

test.each<[string, MembershipCenter, boolean]>([
  ['a free account', { status: 'free' }, false],
  ['a paid edition', { status: 'active', primary: createMembership('pro') }, true],
  ['the free edition', { status: 'active', primary: createMembership('basic') }, false],
  ['an active account without a membership', { status: 'active' }, false],
])('whether the user is a member: %s', (_, center, isActive) => {
  expect(isMembershipCenterActive(center)).toBe(isActive)
})

test('reads a membership, and throws for an unknown status', () => {
  expect(readMembership({ status: 'active', primary: createMembership('flagship') }, NOW)).toEqual({
    isActive: true,
    edition: 'flagship',
    label: '旗舰版',
    expiryDate: '2026-09-18',
    canAssignSeats: true,
  })
  expect(readMembership({ status: 'free' }, NOW)).toMatchObject({
    isActive: false,
    label: '',
    expiryDate: '',
    canAssignSeats: false,
  })
  expect(() => readMembership({ status: 'expired' as never })).toThrow('会员服务数据异常，请稍后重试')
})

test.each([
  [
    'an enterprise membership besides a personal one',
    {
      primary: createMembership('pro', { subject_type: 'personal', role: 'owner' }),
      memberships: [createMembership('pro')],
    },
    true,
  ],
  ['no right to manage', { primary: createMembership('pro'), capabilities: { can_manage_members: false } }, false],
  ['no seats', { primary: createMembership('pro', { plan: { edition: 'pro', member_seat_count: 0 } }) }, false],
  ['expired yesterday', { primary: createMembership('pro', { expires_at: '2026-06-17 23:59:59' }) }, false],
  ['a seat assigned by another user', { primary: createMembership('pro', { role: 'enterprise_member' }) }, false],
])('whether the user can assign seats: %s', (_, center, canAssign) => {
  expect(Boolean(getActiveEnterpriseOwner({ status: 'active', ...center }, NOW))).toBe(canAssign)
})
