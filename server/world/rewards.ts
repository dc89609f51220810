import type { Person, World } from '.'
import type { LevelTask } from '@/api/promotion'
import type { BrokerageLevel } from '@/api/rewards'
import { formatYuanWithCents } from './goods'
import { promotionOf } from './promotion'
import { DEMO_UID } from './seed/people'
import { CHECK_IN_TITLE, checkInDaysAgo, getCheckInReward } from './seed/rewards'
import { formatDay, getTimeDaysAgo, formatTime } from './time'
import { addLedgerEntry, ledgerOf } from './wallet'
import type { LedgerEntry } from './wallet'
import { worldState, worldStateById } from './worldState'

const DAY_SECONDS = 86400

// Daily check-in

/** Check-ins of a user: date, such as 2026-06-17, → points. */
export const checkInsOf = worldStateById(
  'signed days',
  (uid, { startedAt }) =>
    new Map(
      (uid === DEMO_UID ? checkInDaysAgo : []).map(ago => [
        formatDay(startedAt - ago * DAY_SECONDS),
        getCheckInReward(startedAt - ago * DAY_SECONDS),
      ]),
    ),
)

export const hasCheckedInToday = (world: World, uid: number) => checkInsOf(world, uid).has(formatDay(world.now()))

/** Only one check-in per day counts. */
export function checkInToday(world: World, user: Person) {
  const days = checkInsOf(world, user.uid)
  const today = formatDay(world.now())
  if (!days.has(today)) {
    days.set(today, getCheckInReward(world.now()))
    addLedgerEntry(world, user.uid, 'points', days.get(today)!, CHECK_IN_TITLE)
    addGrowthValue(world, user.uid, 'member_sign_num')
  }
  return days.get(today)!
}

// Growth value

export const growthByTask = {
  member_sign_num: 10,
  member_pay_num: 50,
  member_reply_num: 20,
  member_share_num: 30,
  member_community_num: 15,
}

const growthTitles = {
  member_sign_num: CHECK_IN_TITLE,
  member_pay_num: '购买商品',
  member_reply_num: '评价商品',
  member_share_num: '邀请好友',
  member_community_num: '发布种草',
}

/** Entries of a user's growth value, the newest first. The seed data has days ago, growth value and title. */
export const growthOf = worldStateById('growth', (uid, world): LedgerEntry[] =>
  uid !== DEMO_UID
    ? []
    : [
        ...checkInDaysAgo.map(ago => [ago, 10, CHECK_IN_TITLE] as const),
        [5, 50, '购买商品'] as const,
        [6, 20, '评价商品'] as const,
        [15, 30, '邀请好友'] as const,
        [45, 920, '购买商品'] as const, // so much that the user is 黄金会员
      ]
        .sort(([one], [other]) => one - other)
        .map(([ago, amount, title], index) => ({
          id: 100 - index,
          title,
          amount,
          created_at: getTimeDaysAgo(world.startedAt, ago, 9, 41),
        })),
)

/**
 * Adds growth value (成长值) for an action. The total decides the user's member level. Paying members get twice as
 * much.
 */
export function addGrowthValue(world: World, uid: number, task: keyof typeof growthByTask) {
  const entries = growthOf(world, uid)
  const amount = growthByTask[task] * (world.people.get(uid)?.is_svip ? 2 : 1)
  entries.unshift({ id: (entries[0]?.id ?? 0) + 1, title: growthTitles[task], amount, created_at: world.now() })
}

/** Stores who referred the user. The first referrer stays. */
export function setReferrer(world: World, user: Person, uid: unknown) {
  const referrer = Number(uid)
  if (referrer === user.uid || !world.people.has(referrer) || user.referrer) return
  user.referrer = referrer
  addGrowthValue(world, referrer, 'member_share_num')
}

const icon = (name: string) => `/art/level-${name}.svg`
const metals = [
  ['青铜', 'bronze'],
  ['白银', 'silver'],
  ['黄金', 'gold'],
  ['钻石', 'diamond'],
  ['皇冠', 'crown'],
] as const

export const memberLevels: BrokerageLevel[] = metals.map(([name, metal], index) => ({
  brokerage_level: index + 1,
  brokerage_name: `${name}会员`,
  brokerage_icon: icon(metal),
  brokerage_rule: { value: [0, 500, 1000, 2000, 5000][index]! }, // the required growth value
}))

// Promoters (分销员)

export const promoterLevels: BrokerageLevel[] = metals.map(([name, metal], index) => ({
  brokerage_level: index + 1,
  brokerage_name: `${name}分销员`,
  brokerage_icon: icon(metal),
  // Additional commission in percent, for direct referrals and for their referrals.
  extension_one: [0, 5, 10, 20, 30][index]!,
  extension_two: [0, 2, 5, 10, 15][index]!,
}))

/** Requirements of each level: referrals, orders, commission in cents. */
const levelRequirements = [
  [0, 0, 0],
  [5, 10, 50_000],
  [20, 50, 100_000],
  [50, 100, 500_000],
  [200, 500, 2_000_000],
] as const

/** The promoter's level, the two levels after it, and the progress towards the next one. */
function promoterRecord(world: World, uid: number) {
  const { isPromoter, people, orders } = promotionOf(world, uid)
  if (!isPromoter) return { next_brokerage: promoterLevels[0], down_brokerage: promoterLevels[1] }
  const earned = ledgerOf(world, uid, 'commission').reduce((sum, { amount }) => sum + Math.max(0, amount), 0)
  const progress = [people.length, orders.length, earned] as const
  const index = levelRequirements.findLastIndex(requirements =>
    requirements.every((minimum, column) => progress[column]! >= minimum),
  )
  const nextIndex = Math.min(index + 1, levelRequirements.length - 1)
  const createTask = (name: string, column: 0 | 1 | 2, info?: string): LevelTask => {
    const required = levelRequirements[nextIndex]![column]
    const current = progress[column]
    const rate = Math.min(100, Math.floor((current / required) * 100))
    // The third requirement is in cents, the record in yuan.
    return column === 2
      ? { name, info, rate, num: required / 100, task: Number(formatYuanWithCents(current)) }
      : { name, info, rate, num: required, task: current }
  }
  return {
    brokerage: promoterLevels[index],
    next_brokerage: promoterLevels[nextIndex],
    down_brokerage: promoterLevels[index + 2],
    brokerage_rate: [
      createTask('累计推广人数', 0, '通过您的海报注册的好友，每人计一次。'),
      createTask('累计推广订单', 1, '好友完成付款的订单，退款的订单不计入。'),
      createTask('累计佣金金额', 2),
    ],
  }
}

// Membership of the mall

/** User id → end of the membership. At first, only 陈屿 (9) has one. */
const memberships = worldState('mall memberships', world => new Map([[9, world.startedAt + 183 * DAY_SECONDS]]))

/** End of the membership. Undefined for users without one. */
function getMembershipEnd(world: World, user: Person) {
  const until = memberships.of(world).get(user.uid)
  if (until && until <= world.now()) user.is_svip = 0
  return user.is_svip ? until : undefined
}

export function extendMembership(world: World, user: Person, days: number) {
  memberships.of(world).set(user.uid, (getMembershipEnd(world, user) ?? world.now()) + days * DAY_SECONDS)
  user.is_svip = 1
}

/** The part of the user's own record that concerns rewards. */
export function rewardsRecord(world: World, user: Person) {
  const until = getMembershipEnd(world, user)
  return {
    is_svip: user.is_svip,
    svip_endtime: until ? formatTime(until) : '',
    sign_status: hasCheckedInToday(world, user.uid),
    ...promoterRecord(world, user.uid),
  }
}
