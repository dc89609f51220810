import { expect, test } from 'vitest'
import { getActiveEnterpriseOwner, isMembershipCenterActive, readMembership } from './center'
import { checkAnswer } from './check'

const NOW = Date.parse('2026-06-18T09:00:00')
const reply = (data: unknown, status: unknown = 200) => ({ status, data })
const own = (edition: string, more: object = {}) =>
  ({ subject_type: 'enterprise', role: 'enterprise_owner', principal_uid: 7, plan: { edition, member_seat_count: 2 }, expires_at: '2026-09-18 23:59:59', ...more })

test.each([
  ['a free account', reply({ status: 'free' }), false],
  ['an edition with blanks around it', reply({ status: 'active', primary: own(' pro ') }), true],
  ['the edition that everybody has', reply({ status: 'active', primary: own('basic') }), false],
  ['an active account without a membership', reply({ status: 'active' }), false],
  ['a status that is a text', reply({ status: 'active', primary: own('pro') }, '200'), false],
  ['no record', 'oops', false],
])('%s', (_, answer, isActive) => {
  expect(isMembershipCenterActive(answer)).toBe(isActive)
})

test('what people read of a membership; a state that nobody knows is a failure', () => {
  expect(readMembership(reply({ status: 'active', primary: own('flagship') }), NOW)).toEqual({ active: true, edition: 'flagship', label: '旗舰版', expiryDate: '2026-09-18', givesSeats: true })
  expect(readMembership(reply({ status: 'free' }), NOW)).toMatchObject({ active: false, label: '', expiryDate: '', givesSeats: false })
  expect(() => readMembership(reply({ status: 'expired' }))).toThrow('会员服务数据异常，请稍后重试')
})

test.each([
  ['the second of several memberships', { primary: own('pro', { subject_type: 'personal', role: 'owner' }), memberships: [own('pro')] }, true],
  ['no right to manage', { primary: own('pro'), capabilities: { can_manage_members: false } }, false],
  ['no seats', { primary: own('pro', { plan: { edition: 'pro', member_seat_count: 0 } }) }, false],
  ['over since yesterday', { primary: own('pro', { expires_at: '2026-06-17 23:59:59' }) }, false],
  ['a seat that somebody else gave', { primary: own('pro', { role: 'enterprise_member' }) }, false],
])('who may give seats: %s', (_, center, may) => {
  expect(Boolean(getActiveEnterpriseOwner(reply({ status: 'active', ...center }), NOW))).toBe(may)
})

test('numbers and amounts are taken only when they are exact', () => {
  const { id, whole, yuan } = checkAnswer('test')
  const read = (run: () => unknown) => { try { return run() } catch { return 'refused' } }
  expect([' 0042 ', '12.0', '1e3', 0, -1, 3.5, '', ' ', null, true, 2 ** 53, '0x10'].map(value => read(() => id(value, ''))))
    .toEqual(['42', '12', '1000', ...Array(9).fill('refused')])
  expect([0, '0', -1].map(value => read(() => whole(value, '', 0)))).toEqual([0, 0, 'refused'])
  expect(['12', '12.5', '0.05', 12, '012', '12.', '12.345', '-3', '1,000'].map(value => read(() => yuan(value, ''))))
    .toEqual(['12.00', '12.50', '0.05', ...Array(6).fill('refused')])
})
