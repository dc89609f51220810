import type { Person, World } from '.'
import { beanLogOf, changeBeans } from './beans'
import { findProduct } from './market'
import { seedCategoryVotes, seedPastQuestions, seedQuestions } from './seed/predictions'
import { worldState } from './worldState'

export interface Vote<Side extends string = 'yes' | 'no'> {
  uid: number
  side: Side
  beans: number
  created_at: number
}

/** A question whether a price reaches a target in time. */
export interface Question {
  id: number
  /** The author. */
  uid: number
  product_code: string
  title: string
  /** The closing price to reach. */
  price: number
  expectsRise: boolean
  from: number
  until: number
  votes: Vote[]
  /** The result. Missing until `until`. */
  wasReached?: boolean
}

/** A question with a result. */
export interface PastQuestion {
  title: string
  until: number
  wasReached: boolean
}

interface Participation {
  title: string
  side: 'yes' | 'no'
  /** Missing until there is a result. */
  won?: boolean
  created_at: number
}

const questions = worldState('questions', seedQuestions)
/** Votes on rising or falling prices, by category code. */
export const categoryVotes = worldState('opinions', world => seedCategoryVotes(world.startedAt))
const pastQuestions = worldState('past questions', seedPastQuestions)

/** Share of beans in whole percent, from 1 to 99. Without votes, 50. */
export function getShare(votes: readonly Vote<string>[], side: string) {
  const sumBeans = (someVotes: readonly Vote<string>[]) => someVotes.reduce((sum, { beans }) => sum + beans, 0)
  const totalBeans = sumBeans(votes)
  if (!totalBeans) return 50
  const percent = Math.round((sumBeans(votes.filter(vote => vote.side === side)) / totalBeans) * 100)
  return Math.min(99, Math.max(1, percent))
}

/**
 * Makes up votes in past questions that match the user's `prediction_power`. Newest first. Wrong ones are evenly
 * distributed.
 */
export function getPastVotes(world: World, { prediction_power }: Person): (Participation & { won: boolean })[] {
  if (!prediction_power) return []
  const storedQuestions = pastQuestions.of(world)
  const wrongCount = storedQuestions.length - Math.round((storedQuestions.length * prediction_power) / 100)
  // The 5 only moves the first wrong vote closer to the start.
  const countWrongBefore = (index: number) => Math.floor(((index + 5) * wrongCount) / storedQuestions.length)
  return storedQuestions.map(({ title, until, wasReached }, index) => {
    const isWrong = countWrongBefore(index + 1) !== countWrongBefore(index)
    const won = !isWrong
    return { title, side: won === wasReached ? 'yes' : 'no', won, created_at: until }
  })
}

/** The user's votes in current questions, newest first. */
export const getCurrentVotes = (world: World, { uid }: Person): (Participation & Pick<Vote, 'beans'>)[] =>
  questions
    .of(world)
    .flatMap(({ title, wasReached, votes }) =>
      votes
        .filter(vote => vote.uid === uid)
        .map(vote => ({
          ...vote,
          title,
          won: wasReached === undefined ? undefined : wasReached === (vote.side === 'yes'),
        })),
    )
    .sort((one, other) => other.created_at - one.created_at)

/** Profit of a correct vote, in addition to the stake. */
export const getProfit = (stake: number) => Math.floor((stake * 9) / 10)

/** Sets the result, and pays the correct votes. */
function settleQuestion(world: World, question: Question) {
  const { product_code, title, price, expectsRise, from, until, votes } = question
  // Only the days from `from` to `until` count. Each candle has the midnight at which its day begins.
  const wasReached = findProduct(world, product_code)!.candles.some(
    ({ day, close }) => day + 86_400 > from && day <= until && (expectsRise ? close >= price : close <= price),
  )
  for (const { uid, side, beans } of votes) {
    const person = world.people.get(uid)
    if (!person) continue
    const won = wasReached === (side === 'yes')
    const stakeEntry = beanLogOf(world, person).find(
      change => change.title === title && change.delta === -beans && change.result === '待开奖',
    )
    if (stakeEntry) stakeEntry.result = won ? '' : '落败' // the entry of the prize says 胜利
    if (won)
      changeBeans(world, person, beans + getProfit(beans), {
        tag: '参与预测',
        title,
        side: side === 'yes' ? '能' : '不能',
        result: '胜利',
      })
  }
  question.wasReached = wasReached
}

/** All questions, newest first. Settles those that have ended. */
export function questionsOf(world: World) {
  const storedQuestions = questions.of(world)
  for (const question of storedQuestions) {
    if (question.wasReached === undefined && question.until < world.now()) settleQuestion(world, question)
  }
  return storedQuestions
}
