/*
 * Defines the paid membership plans, the benefits shown for them and a few existing memberships.
 * The nested price table is flattened into a list with one plan for each subject, edition and
 * term. Seat counts are kept in one table, from which the benefit texts take their number.
 */
import type { MembershipEdition, MembershipSubject } from '@/api/membership'
import type { Membership } from '../membership'

/**
 * Ids follow the price table, with terms in ascending order: enterprise plans have 1 to 6,
 * personal ones 7 to 12. A new term in the middle renumbers the later plans.
 */
export interface Plan {
  id: number
  subject: MembershipSubject
  edition: Exclude<MembershipEdition, 'basic'>
  months: number
  /**
   * The table is in yuan and multiplied by 100, so 399 becomes 39900.
   */
  cents: number
}

/** Yuan, by number of months. */
const prices: Record<MembershipSubject, Record<Plan['edition'], Record<number, number>>> = {
  enterprise: { pro: { 1: 399, 3: 999, 12: 2999 }, flagship: { 1: 899, 3: 2299, 12: 6999 } },
  personal: { pro: { 1: 99, 3: 259, 12: 899 }, flagship: { 1: 199, 3: 529, 12: 1799 } },
}

/** Membership plans. The id is the position, starting with 1. */
export const plans = Object.entries(prices)
  .flatMap(([subject, editions]) =>
    Object.entries(editions).flatMap(([edition, terms]) =>
      Object.entries(terms).map(([months, yuan]) => ({ subject, edition, months: Number(months), cents: yuan * 100 })),
    ),
  )
  .map((plan, index) => ({ id: index + 1, ...plan }) as Plan)

/**
 * Personal memberships have 0 seats, which also removes the seat line from their benefits.
 */
const seatCounts = { enterprise: { pro: 2, flagship: 5 }, personal: { pro: 0, flagship: 0 } }
export const countSeats = ({ subject, edition }: Pick<Plan, 'subject' | 'edition'>) => seatCounts[subject][edition]

export function benefitsOf({ subject, edition }: Plan) {
  const count = countSeats({ subject, edition })
  const editionBenefits =
    edition === 'flagship'
      ? ['每月15次加急', '每月15次商机订阅', '高价值客户精准推送', '订单大厅无限畅谈', '数据中心', '批量联系高意向客户']
      : ['每月5次加急', '每月5次商机订阅', '意向用户推送', '订单大厅无限畅谈', '数据中心']
  // The order is the display order of the list. With a count of 0 an empty array is spread, so no
  // line about seats appears; an enterprise `pro` plan gets one with 2.
  return [
    edition === 'flagship' ? '旗舰认证标识' : '专业认证标识',
    ...(count ? [`${count}个成员分配名额`] : []),
    '解锁全平台真实报价',
    '订单大厅高曝光',
    ...editionBenefits,
  ]
}

const DAY_SECONDS = 86_400

/** 陈屿 has three seats left to assign, and 林晚舟 one. 徐朗 has a personal membership, 何以川 has none. */
export const seedMemberships = (now: number): Membership[] => [
  {
    uid: 9,
    subject: 'enterprise',
    edition: 'flagship',
    expires_at: now + 212 * DAY_SECONDS,
    members: [
      { uid: 11, bound_at: now - 96 * DAY_SECONDS },
      { uid: 17, bound_at: now - 20 * DAY_SECONDS },
    ],
  },
  {
    uid: 8,
    subject: 'enterprise',
    edition: 'pro',
    expires_at: now + 93 * DAY_SECONDS,
    members: [{ uid: 10, bound_at: now - DAY_SECONDS }],
  },
  { uid: 12, subject: 'personal', edition: 'pro', expires_at: now + 41 * DAY_SECONDS, members: [] },
]
