/*
 * Creates the initial recharges of the demo user, and a log of bean changes for a given user. The
 * log combines current votes, past votes and paid recharges, so these have to exist in the world
 * before `seedLog` runs. A welcome gift makes up the difference to the balance.
 */
import type { Person, World } from '..'
import { beansFor, recharges } from '../beans'
import type { BeanChange, Recharge } from '../beans'
import { getProfit, getPastVotes, getCurrentVotes } from '../predictions'
import { getTimeDaysAgo, formatTime } from '../time'
import { DEMO_UID } from './people'

/**
 * Keeps only the digits of the time and adds the index with four digits, so 8 becomes 0008.
 */
export const createRechargeNumber = (created_at: number, index: number) =>
  `RCB${formatTime(created_at).replace(/\D/g, '')}${String(index).padStart(4, '0')}`

/** Recharges of 何以川 (`DEMO_UID`): price in cents, payment method, and time. */
const demoRecharges: [cents: number, channel: Recharge['channel'], daysAgo: number, hour: number, minute: number][] = [
  [1000, 'alipay', 1, 9, 36],
  [500, 'wechat', 16, 11, 25],
  [3000, 'wechat', 29, 18, 2],
  [1235, 'alipay', 38, 9, 48],
  [5000, 'alipay', 51, 20, 15],
  [1000, 'wechat', 63, 13, 30],
  [100, 'wechat', 63, 13, 27],
  [2000, 'alipay', 80, 10, 6],
]

export const seedRecharges = (now: number): Recharge[] =>
  demoRecharges.map(([cents, channel, ...time], index) => {
    const created_at = getTimeDaysAgo(now, ...time)
    // The list is newest first, so the numbers count down and the oldest recharge gets 1.
    return {
      order_no: createRechargeNumber(created_at, demoRecharges.length - index),
      uid: DEMO_UID,
      cents,
      channel,
      created_at,
      paid_at: created_at + 12,
    }
  })

/** Stakes of 何以川 in past questions, newest first. The votes with 5816, 9000 and 150 beans were wrong. */
const stakes = [400, 5816, 50, 100, 100, 200, 80, 400, 9000, 50, 100, 100, 200, 80, 400, 150, 50, 100, 100, 200, 80]

/** Creates a user's log. It adds up to their current balance. */
export function seedLog(world: World, user: Person): BeanChange[] {
  const changes: Omit<BeanChange, 'id'>[] = [
    ...getCurrentVotes(world, user).map(({ title, side, beans, created_at }) => ({
      tag: '参与预测',
      title,
      side: side === 'yes' ? '能' : '不能',
      delta: -beans,
      result: '待开奖',
      created_at,
    })),
    ...getPastVotes(world, user).map(({ title, side, won, created_at }, index) => {
      // Stakes belong to the demo user's past votes by position, so there must be at least as many
      // stakes as votes.
      const stake = user.uid === DEMO_UID ? stakes[index]! : 20
      return {
        tag: '参与预测',
        title,
        side: side === 'yes' ? '能' : '不能',
        delta: won ? getProfit(stake) : -stake,
        result: won ? '胜利' : '落败',
        created_at,
      }
    }),
    ...recharges
      .of(world)
      .filter(({ uid, paid_at }) => uid === user.uid && paid_at)
      .map(order => ({ title: '算力豆充值', delta: beansFor(order), created_at: order.paid_at! })),
  ]
  // With a balance of 500 and changes of -120, the gift is 620. No entry is added if the sum
  // already fits.
  const missingBeans = user.beans - changes.reduce((sum, { delta }) => sum + delta, 0)
  if (missingBeans) changes.push({ title: '新人礼包', delta: missingBeans, created_at: getTimeDaysAgo(world.startedAt, 120, 10, 0) })
  // Ids are given after sorting, so the oldest change gets 1 and the newest the highest id.
  return changes.sort((one, other) => other.created_at - one.created_at).map((change, index) => ({ ...change, id: changes.length - index }))
}
