import type { LevelTask } from '@/api/promotion'
import type { BrokerageLevel } from '@/api/rewards'
import type { Person, World } from '.'
import { yuan } from './goods'
import { promotionOf } from './promotion'
import { SIGN_IN, signedDays, signInReward } from './seed/rewards'
import { state, stateOfEach } from './state'
import { dayText, onDay, timeText } from './time'
import { addLedgerEntry, ledgerOf } from './wallet'
import type { Entry } from './wallet'

const DAY_SECONDS = 86400

// Daily check-in

/** Check-ins of a user: date, such as 2026-06-17, → points. */
export const signedDaysOf = stateOfEach('signed days', (uid, { begun }) =>
  new Map((uid === 7 ? signedDays : []).map(ago => [dayText(begun - ago * DAY_SECONDS), signInReward(begun - ago * DAY_SECONDS)])))

export const hasSignedIn = (world: World, uid: number) => signedDaysOf(world, uid).has(dayText(world.now()))

/** Only one check-in per day counts. */
export function signInToday(world: World, user: Person) {
  const days = signedDaysOf(world, user.uid)
  const today = dayText(world.now())
  if (!days.has(today)) {
    days.set(today, signInReward(world.now()))
    addLedgerEntry(world, user.uid, 'points', days.get(today)!, SIGN_IN)
    addGrowth(world, user.uid, 'member_sign_num')
  }
  return days.get(today)!
}

// Growth value

export const growthFor = { member_sign_num: 10, member_pay_num: 50, member_reply_num: 20, member_share_num: 30, member_community_num: 15 }

const growthNames = { member_sign_num: SIGN_IN, member_pay_num: '购买商品', member_reply_num: '评价商品', member_share_num: '邀请好友', member_community_num: '发布种草' }

export const growthOf = stateOfEach('growth', (uid, world): Entry[] => uid !== 7 ? [] : [
  ...signedDays.map(ago => [ago, 10, SIGN_IN] as const),
  [5, 50, '购买商品'] as const,
  [6, 20, '评价商品'] as const,
  [15, 30, '邀请好友'] as const,
  [45, 920, '购买商品'] as const,
].sort(([one], [other]) => one - other).map(([ago, amount, title], index) => ({ id: 100 - index, title, amount, at: onDay(world.begun, ago, 9, 41) })))

/** Adds growth value for an action. Paying members get twice as much. */
export function addGrowth(world: World, uid: number, task: keyof typeof growthFor) {
  const entries = growthOf(world, uid)
  const amount = growthFor[task] * (world.people.get(uid)?.is_svip ? 2 : 1)
  entries.unshift({ id: (entries[0]?.id ?? 0) + 1, title: growthNames[task], amount, at: world.now() })
}

/** Stores who referred the user. The first referrer stays. */
export function setReferrer(world: World, user: Person, uid: unknown) {
  const referrer = Number(uid)
  if (referrer === user.uid || !world.people.has(referrer) || user.referrer) return
  user.referrer = referrer
  addGrowth(world, referrer, 'member_share_num')
}

const icon = (name: string) => `/art/level-${name}.svg`
const metals = [['青铜', 'bronze'], ['白银', 'silver'], ['黄金', 'gold'], ['钻石', 'diamond'], ['皇冠', 'crown']] as const

export const memberLevels: BrokerageLevel[] = metals.map(([name, metal], index) => ({
  brokerage_level: index + 1,
  brokerage_name: `${name}会员`,
  brokerage_icon: icon(metal),
  brokerage_rule: { value: [0, 500, 1000, 2000, 5000][index]! },
}))

// Distributors

export const promoterLevels: BrokerageLevel[] = metals.map(([name, metal], index) => ({
  brokerage_level: index + 1,
  brokerage_name: `${name}分销员`,
  brokerage_icon: icon(metal),
  extension_one: [0, 5, 10, 20, 30][index]!,
  extension_two: [0, 2, 5, 10, 15][index]!,
}))

/** Requirements of each level: referrals, orders, commission in cents. */
const needs = [[0, 0, 0], [5, 10, 50_000], [20, 50, 100_000], [50, 100, 500_000], [200, 500, 2_000_000]] as const

function promoterRecord(world: World, uid: number) {
  const { isPromoter, people, orders } = promotionOf(world, uid)
  if (!isPromoter) return { next_brokerage: promoterLevels[0], down_brokerage: promoterLevels[1] }
  const earned = ledgerOf(world, uid, 'commission').reduce((sum, { amount }) => sum + Math.max(0, amount), 0)
  const reached = [people.length, orders.length, earned] as const
  const index = needs.findLastIndex(need => need.every((least, at) => reached[at]! >= least))
  const next = Math.min(index + 1, needs.length - 1)
  const task = (name: string, at: 0 | 1 | 2, info?: string): LevelTask => {
    const [num, done] = [needs[next]![at], reached[at]]
    const [most, now] = at === 2 ? [num / 100, Number(yuan(done))] : [num, done]
    return { name, info, rate: Math.min(100, Math.floor(done / num * 100)), num: most, task: now }
  }
  return {
    brokerage: promoterLevels[index],
    next_brokerage: promoterLevels[next],
    down_brokerage: promoterLevels[index + 2],
    brokerage_rate: [
      task('累计推广人数', 0, '通过您的海报注册的好友，每人计一次。'),
      task('累计推广订单', 1, '好友完成付款的订单，退款的订单不计入。'),
      task('累计佣金金额', 2),
    ],
  }
}

// Membership of the mall

const memberships = state('mall memberships', world => new Map([[9, world.begun + 183 * DAY_SECONDS]]))

/** End of the membership. Undefined for users without one. */
function memberUntil(world: World, user: Person) {
  const until = memberships.of(world).get(user.uid)
  if (until && until <= world.now()) user.is_svip = 0
  return user.is_svip ? until : undefined
}

export function prolongMembership(world: World, user: Person, days: number) {
  memberships.of(world).set(user.uid, (memberUntil(world, user) ?? world.now()) + days * DAY_SECONDS)
  user.is_svip = 1
}

/** These fields of the user's own record. */
export function rewardsRecord(world: World, user: Person) {
  const until = memberUntil(world, user)
  return {
    is_svip: user.is_svip,
    svip_endtime: until ? timeText(until) : '',
    sign_status: hasSignedIn(world, user.uid),
    ...promoterRecord(world, user.uid),
  }
}
