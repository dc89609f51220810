import type { MembershipEdition, MembershipSubject } from '@/api/membership'
import { checkAnswer } from '@/domain/membership/check'

/** A length of time that can be bought. */
interface Term {
  /** How many months: "3". */
  key: string
  /** Empty until the server has said what it sells. */
  planId: string
  title: string
  /** 999.00, or -- as long as nobody knows. */
  price: string
  hint: string
  recommended: boolean
}

interface Offer {
  benefits: string[]
  terms: Term[]
}

type Offers = Record<MembershipSubject, Record<MembershipEdition, Offer>>

export const editions = ['basic', 'pro', 'flagship'] as const satisfies MembershipEdition[]

const hints: Record<string, string> = { 1: '灵活体验', 3: '更划算', 12: '性价比最高' }

const usualTerms = (): Term[] => ['1', '3', '12'].map(key =>
  ({ key, planId: '', title: `${key}个月`, price: '--', hint: hints[key]!, recommended: key === '3' }))

const usualBenefits: Record<MembershipEdition, string[]> = {
  basic: ['基础认证权益', '基础曝光展示', '查看部分报价'],
  pro: ['专业认证标识', '2个成员分配名额', '解锁全平台真实报价', '订单大厅高曝光', '每月5次加急', '每月5次商机订阅', '意向用户推送', '订单大厅无限畅谈', '数据中心'],
  flagship: ['旗舰认证标识', '5个成员分配名额', '解锁全平台真实报价', '订单大厅高曝光', '每月15次加急', '每月15次商机订阅', '高价值客户精准推送', '订单大厅无限畅谈', '数据中心', '批量联系高意向客户'],
}

/** What stands there before the server has answered, and for editions of which it sells nothing. */
function usualOffers() {
  const offer = (edition: MembershipEdition) => ({ benefits: usualBenefits[edition], terms: usualTerms() })
  return { basic: offer('basic'), pro: offer('pro'), flagship: offer('flagship') }
}

export const unknownOffers = (): Offers => ({ enterprise: usualOffers(), personal: usualOffers() })

const { fail, record, whole, id, text, yuan, data } = checkAnswer('membership/plans')

function readBenefits(snapshot: unknown) {
  const field = 'benefits_snapshot'
  let list: unknown
  try {
    list = JSON.parse(typeof snapshot === 'string' ? snapshot : fail(field))
  } catch {
    fail(field)
  }
  return (Array.isArray(list) ? list as unknown[] : fail(field)).map((benefit, place) => text(benefit, `${field}.${place}`))
}

function readPlan(value: unknown, subject: MembershipSubject) {
  const plan = record(value, 'plan')
  if (text(plan.subject_type, 'subject_type') !== subject) fail('subject_type')
  const edition = editions.find(known => known === text(plan.edition, 'edition')) ?? fail('edition')
  const months = whole(plan.duration_months, 'duration_months')
  const benefits = readBenefits(plan.benefits_snapshot)
  const planId = id(plan.id, 'id')
  const name = text(plan.name, 'name')
  const price = yuan(plan.price, 'price')
  whole(plan.member_seat_count, 'member_seat_count', 0)
  const recommended = plan.is_recommended === 1 || plan.is_recommended === true
  if (!recommended && plan.is_recommended !== 0 && plan.is_recommended !== false) fail('recommended')
  const sort = whole(plan.sort, 'sort', 0)
  return { edition, months, sort, benefits, term: { key: String(months), planId, title: `${months}个月`, price, hint: hints[months] ?? name, recommended } }
}

/** What the server sells to one kind of member. A single plan that can't be read voids the whole answer: prices aren't guessed. */
export function readOffers(reply: unknown, subject: MembershipSubject): Offers[MembershipSubject] {
  const list = data(reply)
  const plans = (Array.isArray(list) ? list as unknown[] : fail('data')).map(plan => readPlan(plan, subject))
  const offers = usualOffers()
  for (const edition of editions) {
    const sold = plans.filter(plan => plan.edition === edition)
    if (!sold.length) continue
    const benefits = [...new Set(sold.flatMap(plan => plan.benefits))]
    offers[edition] = {
      benefits: benefits.length ? benefits : usualBenefits[edition],
      terms: sold.toSorted((one, other) => one.sort - other.sort || one.months - other.months).map(({ term }) => term),
    }
  }
  return offers
}

/** What stays chosen when the choice changes: the same length, else the recommended one. */
export const chooseTerm = (terms: readonly Term[], wanted: string) =>
  (terms.find(({ key }) => key === wanted) ?? terms.find(({ recommended }) => recommended) ?? terms[0])?.key ?? '3'
