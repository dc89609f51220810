import type { World } from '..'
import { findProduct, priceOf } from '../market'
import type { PastQuestion, Question, Vote } from '../predictions'
import { toChinaTime, getTimeDaysAgo } from '../time'
import { DEMO_UID, FIRST_GENERATED_UID } from './people'

/** Author, product, text, target price, days left, percentage of beans on yes, and the vote of 何以川. */
const questionSeeds: [uid: number, product: string, text: string, price: number, days: number, yes: number, ownSide?: 'yes' | 'no'][] = [
  [13, 'H100S', 'H100 80G SXM5 现货价能否在 {day}前站上 22 万元？', 220_000, 12, 68, 'yes'],
  [12, '4090T', 'RTX 4090 24G 含税价能否在 {day}前跌破 1.9 万元？', 19_000, 27, 31],
  [16, 'H200S', 'H200 141G SXM 含税价能否在 {day}前突破 27 万元？', 270_000, 11, 54, 'no'],
  [8, 'A100P', 'A100 80G PCIe 现货价能否在 {day}前回到 10 万元以上？', 100_000, 13, 12],
  [17, '5090', 'RTX 5090 32G 首批现货能否在 {day}前低于 2.6 万元？', 26_000, 7, 45],
  [10, 'D5R64', 'DDR5 64G RECC 能否在 {day}前回到 1500 元？', 1500, 9, 38],
  [14, 'U2768', 'U.2 7.68T 固态能否在 {day}前涨过 5000 元？', 5000, 20, 57],
  [17, 'E9654', 'EPYC 9654 能否在 {day}前跌破 2.3 万元？', 23_000, 16, 44],
  [12, 'CX7400', '400G 单口网卡能否在 {day}前降到 1.1 万元以内？', 11_000, 30, 26],
]

const formatDayName = (seconds: number) => {
  const day = toChinaTime(seconds)
  return `${day.getUTCMonth() + 1} 月 ${day.getUTCDate()} 日`
}

/** Users can type any price, so it is rounded to 0.01 yuan. */
const formatTargetPrice = (price: number) => (price < 10_000 ? `${price} 元` : `${Math.round(price * 100) / 1_000_000} 万元`)

/** Such as H100 80G SXM5 能否在 6 月 30 日前站上 22 万元？ */
export const createQuestionTitle = (product: string, until: number, expectsRise: boolean, price: number) =>
  `${product}${/\w$/.test(product) ? ' ' : ''}能否在 ${formatDayName(until)}前${expectsRise ? '站上' : '跌破'} ${formatTargetPrice(price)}？`

/** Users in the order of their votes, newest first. Known users come first. */
const voters = [9, 8, 12, 11, 13, 10, 14, 16, 17, 18, ...Array.from({ length: 118 }, (_, index) => FIRST_GENERATED_UID + index * 7)]
const stakes = [200, 500, 50, 100, 300, 20, 150, 80, 60, 40]

export const seedQuestions = (world: World): Question[] =>
  questionSeeds.map(([uid, product_code, text, price, days, yes, ownSide], index) => {
    const now = world.startedAt
    const until = getTimeDaysAgo(now, -days, 23, 59) // the function counts days back, so this is in the future
    // The votes look random, but are the same at every start.
    const votes = voters.slice(index * 3).map((voter, voteIndex) => ({
      uid: voter,
      side: (voteIndex * 37 + index * 11) % 100 < yes ? ('yes' as const) : ('no' as const),
      beans: stakes[(voteIndex + index) % stakes.length]!,
      created_at: now - 500 - voteIndex * 1020 - index * 130,
    }))
    if (ownSide) votes.push({ uid: DEMO_UID, side: ownSide, beans: 100, created_at: getTimeDaysAgo(now, 2, 16, 20) })
    // Adds a vote that results in the given percentage.
    const sumBeans = (side: 'yes' | 'no') => votes.reduce((total, vote) => total + (vote.side === side ? vote.beans : 0), 0)
    const missingBeans = Math.round((sumBeans('no') * yes) / (100 - yes)) - sumBeans('yes')
    const lastVote =
      missingBeans > 0
        ? { side: 'yes' as const, beans: missingBeans }
        : { side: 'no' as const, beans: Math.round((sumBeans('yes') * (100 - yes)) / yes) - sumBeans('no') }
    votes.push({ uid: FIRST_GENERATED_UID + 1, created_at: now - 300_000, ...lastVote })
    return {
      id: index + 1,
      uid,
      product_code,
      title: text.replace('{day}', formatDayName(until)),
      price,
      expectsRise: price > priceOf(findProduct(world, product_code)!),
      from: now,
      until,
      votes: votes.filter(({ beans }) => beans > 0),
    }
  })

/** Total beans on rising and falling prices. */
const categoryStakes: Record<string, [bull: number, bear: number]> = {
  gpu: [100_000, 47_000],
  memory: [21_400, 38_200],
  disk: [16_800, 9300],
  cpu: [5200, 7100],
  nic: [12_600, 4900],
}

export function seedCategoryVotes(now: number) {
  /** Generates votes that add up to `sum`. `offset` is the first voter's position: nobody votes on both sides. */
  function votesFor(side: 'bull' | 'bear', sum: number, offset: number) {
    const votes: Vote<'bull' | 'bear'>[] = []
    for (let missingBeans = sum, index = 0; missingBeans > 0; index++) {
      const beans = Math.min(missingBeans, stakes[(index + offset) % stakes.length]! * 10)
      votes.push({ uid: voters[(index + offset) % voters.length]!, side, beans, created_at: now - 400 - index * 1300 - offset * 7 })
      missingBeans -= beans
    }
    return votes
  }
  return new Map(
    Object.entries(categoryStakes).map(([category, [bull, bear]]) => [
      category,
      [...votesFor('bull', bull, 10), ...votesFor('bear', bear, 78)].sort((one, other) => other.created_at - one.created_at),
    ]),
  )
}

const PAST_QUESTION_COUNT = 21

/** Newest first. The results match the prices of those days. */
export const seedPastQuestions = (world: World): PastQuestion[] =>
  Array.from({ length: PAST_QUESTION_COUNT }, (_, index) => {
    const product = findProduct(world, ['H100S', '4090T', 'D5R64', 'E9654', 'CX7400', 'A100P', 'U2768'][index % 7])!
    const daysAgo = 3 + index * 4
    // The last 14 days before the deadline, one candle a day.
    const candles = product.candles.slice(-daysAgo - 14, -daysAgo)
    const expectsRise = index % 2 === 0
    const price = Number((candles[0]!.open * (expectsRise ? 1.02 : 0.98)).toPrecision(3))
    const until = getTimeDaysAgo(world.startedAt, daysAgo, 23, 59)
    return {
      title: createQuestionTitle(product.name, until, expectsRise, price),
      until,
      wasReached: candles.some(({ high, low }) => (expectsRise ? high >= price : low <= price)),
    }
  })
