import { expect, test } from 'vitest'
import type { MembershipPlanRecord } from '@/api/membership'
import { chooseTerm, readOffers } from './plans'

const plan = (fields: Partial<MembershipPlanRecord>) =>
  ({
    id: 1,
    subject_type: 'personal',
    edition: 'pro',
    name: '年中特惠',
    duration_months: 1,
    price: '99.9',
    member_seat_count: 0,
    benefits_snapshot: ['A', 'B'],
    is_recommended: 0,
    sort: 1,
    ...fields,
  }) as MembershipPlanRecord

test("sorts the terms of an edition by the server's order, then by duration, merges their benefits, and shows no prices for an edition without plans", () => {
  const { pro, flagship } = readOffers(
    [
      plan({ duration_months: 12 }),
      plan({ id: 2, benefits_snapshot: ['B', 'C'] }),
      plan({ id: 3, duration_months: 6, sort: 0 }),
    ],
    'personal',
  )
  // The last column is the hint. There is none for six months, so it is the plan's name.
  expect(pro.terms.map(({ planId, title, price, hint }) => [planId, title, price, hint])).toEqual([
    ['3', '6个月', '99.90', '年中特惠'],
    ['2', '1个月', '99.90', '灵活体验'],
    ['1', '12个月', '99.90', '性价比最高'],
  ])
  expect(pro.benefits).toEqual(['A', 'B', 'C'])
  expect(flagship.terms.every(({ planId, price }) => !planId && price === '--')).toBe(true)
})

test.each<Partial<MembershipPlanRecord>>([
  { subject_type: 'enterprise' },
  { duration_months: 0 },
  { edition: 'gold' as never },
  { price: '' },
  { price: '012' },
  { price: '12.345' },
  { price: '1,000' },
])('throws for a list with an invalid plan: %j', invalidFields => {
  expect(() => readOffers([plan({}), plan(invalidFields)], 'personal')).toThrow('会员服务数据异常')
})

test('selects the chosen plan, for another edition one of the same duration, and if there is none, the recommended or the first one', () => {
  const choose = (planId: string, months: string, is_recommended: 0 | 1 = 1) =>
    chooseTerm(
      readOffers(
        [
          plan({ id: 1, duration_months: 6 }),
          plan({ id: 2, duration_months: 6 }),
          plan({ id: 3, duration_months: 12, is_recommended }),
        ],
        'personal',
      ).pro.terms,
      { planId, months },
    ).planId
  expect(choose('2', '6')).toBe('2')
  expect(choose('9', '6')).toBe('1')
  expect(choose('9', '3')).toBe('3')
  expect(choose('9', '3', 0)).toBe('1')
})
