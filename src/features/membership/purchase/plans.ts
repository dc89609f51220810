import type { MembershipEdition, MembershipPlanRecord, MembershipSubject } from '@/api/membership'
import { throwInvalidReply } from '@/domain/membership/membershipError'

/** A duration that can be bought. */
interface Term {
  /** The number as a text: "3". Several plans can have the same. */
  months: string
  /** Empty until the plans are loaded, and for editions without plans. */
  planId: string
  title: string
  /** 999.00, or -- if unknown. */
  price: string
  hint: string
  recommended: boolean
}

/** Identifies a plan. One that now has another duration counts as a different plan. */
export type PlanKey = Pick<Term, 'planId' | 'months'>

interface Offer {
  benefits: string[]
  terms: Term[]
}

type Offers = Record<MembershipSubject, Record<MembershipEdition, Offer>>

export const editions = ['basic', 'pro', 'flagship'] as const satisfies MembershipEdition[]

/** Texts below the price, by number of months. */
const termHints: Record<string, string> = { 1: '灵活体验', 3: '更划算', 12: '性价比最高' }

const createDefaultTerms = (): Term[] =>
  ['1', '3', '12'].map(months => ({
    months,
    planId: '',
    title: `${months}个月`,
    price: '--',
    hint: termHints[months]!,
    recommended: months === '3',
  }))

const defaultBenefits: Record<MembershipEdition, string[]> = {
  basic: ['基础认证权益', '基础曝光展示', '查看部分报价'],
  pro: [
    '专业认证标识',
    '2个成员分配名额',
    '解锁全平台真实报价',
    '订单大厅高曝光',
    '每月5次加急',
    '每月5次商机订阅',
    '意向用户推送',
    '订单大厅无限畅谈',
    '数据中心',
  ],
  flagship: [
    '旗舰认证标识',
    '5个成员分配名额',
    '解锁全平台真实报价',
    '订单大厅高曝光',
    '每月15次加急',
    '每月15次商机订阅',
    '高价值客户精准推送',
    '订单大厅无限畅谈',
    '数据中心',
    '批量联系高意向客户',
  ],
}

/** Offers by edition, shown until the plans are loaded, and for editions without plans. */
function createEditionOffers() {
  const createOffer = (edition: MembershipEdition) => ({
    benefits: defaultBenefits[edition],
    terms: createDefaultTerms(),
  })
  return { basic: createOffer('basic'), pro: createOffer('pro'), flagship: createOffer('flagship') }
}

export const createDefaultOffers = (): Offers => ({
  enterprise: createEditionOffers(),
  personal: createEditionOffers(),
})

/** 999.00 for 999. Undefined for an invalid price. */
function readYuan(price: string) {
  const [, yuan, cents = ''] = /^(0|[1-9]\d*)(?:\.(\d{1,2}))?$/.exec(price.trim()) ?? []
  return yuan && `${yuan}.${cents.padEnd(2, '0')}`
}

function readPlan(plan: MembershipPlanRecord, subject: MembershipSubject) {
  const {
    id,
    subject_type,
    edition,
    name,
    duration_months: months,
    is_recommended,
    sort = 0,
    benefits_snapshot: benefits,
  } = plan
  const throwInvalid = (field: string) => throwInvalidReply('membership/plans', field)
  if (subject_type !== subject) throwInvalid('subject_type')
  if (!editions.includes(edition)) throwInvalid('edition')
  if (!(months > 0)) throwInvalid('duration_months')
  const price = readYuan(plan.price) ?? throwInvalid('price')
  const term: Term = {
    months: String(months),
    planId: String(id),
    title: `${months}个月`,
    price,
    hint: termHints[months] ?? name,
    recommended: is_recommended === 1,
  }
  return { edition, months, sort, benefits, term }
}

/**
 * Offers for personal or enterprise members, by edition. Throws if a plan is invalid, because a wrong price could be
 * charged.
 */
export function readOffers(
  records: readonly MembershipPlanRecord[],
  subject: MembershipSubject,
): Offers[MembershipSubject] {
  const plans = records.map(plan => readPlan(plan, subject))
  const offers = createEditionOffers()
  for (const edition of editions) {
    const editionPlans = plans.filter(plan => plan.edition === edition)
    if (!editionPlans.length) continue
    const benefits = [...new Set(editionPlans.flatMap(plan => plan.benefits))]
    offers[edition] = {
      benefits: benefits.length ? benefits : defaultBenefits[edition],
      terms: editionPlans
        .toSorted((one, other) => one.sort - other.sort || one.months - other.months)
        .map(({ term }) => term),
    }
  }
  return offers
}

/**
 * The selected term, which is the plan that the user has chosen. If they choose another edition, the duration stays
 * selected. If that edition isn't sold for this duration, the recommended one is selected.
 */
export const chooseTerm = (terms: readonly Term[], preferred: PlanKey): Term =>
  terms.find(({ planId }) => planId && planId === preferred.planId) ??
  terms.find(({ months }) => months === preferred.months) ??
  terms.find(({ recommended }) => recommended) ??
  terms[0]! // there is always a term

/** Undefined if the plan is no longer sold. */
export const findPlan = (offers: Offers, plan: PlanKey) =>
  Object.values(offers)
    .flatMap(editions => Object.values(editions))
    .flatMap(({ terms }) => terms)
    .find(({ planId, months }) => planId === plan.planId && months === plan.months)
