import { expect, test } from 'vitest'
import { getDayRange } from './dayRange'
import { readCommission, readWithdrawal } from './records'
import { formatMissing } from './tasks'

test('shows a withdrawal with its method, and a failed one as a gain with the reason', () => {
  const record = {
    extract_id: 1,
    extract_type: 3,
    status: 0,
    extract_price: '50.00',
    fail_msg: '户名不符',
    create_time: '',
  }
  expect(readWithdrawal(record)).toEqual({ text: '提现到零钱', amount: '-50.00' })
  expect(readWithdrawal({ ...record, status: -1 })).toEqual({ text: '提现失败(户名不符)', amount: '+50.00' })
  expect(readWithdrawal({ ...record, extract_type: 4 }).text).toBe('') // an unknown method
  // The server may leave it out.
  expect(readWithdrawal({ ...record, status: undefined as unknown as number }).amount).toBe('-50.00')
})

test('marks frozen income with 冻结中, but no expenses', () => {
  const entry = { id: 1, title: '返佣', create_time: '', number: '8.00', status: 0 as const }
  expect(readCommission({ ...entry, pm: 1 })).toMatchObject({ amount: '+8.00', tag: '冻结中' })
  expect(readCommission({ ...entry, pm: 0 })).toEqual({ text: '返佣', amount: '-8.00', tag: undefined })
})

// The index of a task decides its unit: people, orders or money.
test.each([
  [50, 38, 0, '12人'],
  [100, 126, 1, '0笔'],
  [5000, 3268.5, 2, '1731.50元'],
])('for a task that requires %d, with %d reached, at index %i: %s are missing', (num, task, index, text) =>
  expect(formatMissing({ name: '', rate: 0, num, task }, index)).toBe(text),
)

test('calculates ranges of days, also across months', () => {
  const today = new Date(2026, 2, 3)
  expect(getDayRange('yesterday', today)).toEqual({ start_date: '2026-03-02', end_date: '2026-03-02' })
  expect(getDayRange('week', today)).toEqual({ start_date: '2026-02-25', end_date: '2026-03-03' })
  expect(getDayRange('month', today).start_date).toBe('2026-03-01')
  expect(getDayRange('all', today)).toEqual({})
})
