import type { Person, World } from '.'
import { beanLogOf, changeBeans } from './beans'
import { findProduct } from './market'
import { seedOpinions, seedPast, seedQuestions } from './seed/predictions'
import { state } from './state'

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
  rises: boolean
  from: number
  until: number
  votes: Vote[]
  /** The result. Missing until `until`. */
  came?: boolean
}

/** A question with a result. */
export interface PastQuestion {
  title: string
  until: number
  came: boolean
}

interface Participation {
  title: string
  side: 'yes' | 'no'
  /** Missing until there is a result. */
  won?: boolean
  created_at: number
}

const questions = state('questions', seedQuestions)
/** Votes on rising or falling prices, by category code. */
export const opinions = state('opinions', world => seedOpinions(world.begun))
const pastQuestions = state('past questions', seedPast)

/** Share of beans in whole percent. Both sides add up to 100. */
export function sharesOf(votes: readonly Vote<string>[], side: string) {
  const sum = (some: readonly Vote<string>[]) => some.reduce((beans, vote) => beans + vote.beans, 0)
  const all = sum(votes)
  return all ? Math.min(99, Math.max(1, Math.round(sum(votes.filter(vote => vote.side === side)) / all * 100))) : 50
}

/** The user's votes in past questions, newest first. Wrong ones are evenly distributed. */
export function pastOf(world: World, { prediction_power }: Person): (Participation & { won: boolean })[] {
  if (!prediction_power) return []
  const past = pastQuestions.of(world)
  const wrong = past.length - Math.round(past.length * prediction_power / 100)
  const wrongUpTo = (index: number) => Math.floor((index + 5) * wrong / past.length)
  return past.map(({ title, until, came }, index) => {
    const won = wrongUpTo(index + 1) === wrongUpTo(index)
    return { title, side: won === came ? 'yes' : 'no', won, created_at: until }
  })
}

/** The user's votes in current questions, newest first. */
export const votesOf = (world: World, { uid }: Person): (Participation & Pick<Vote, 'beans'>)[] => questions.of(world)
  .flatMap(({ title, came, votes }) => votes.filter(vote => vote.uid === uid)
    .map(vote => ({ ...vote, title, won: came === undefined ? undefined : came === (vote.side === 'yes') })))
  .sort((one, other) => other.created_at - one.created_at)

/** Profit of a correct vote, in addition to the stake. */
export const gainOn = (stake: number) => Math.floor(stake * 9 / 10)

function settle(world: World, question: Question) {
  const { product_code, title, price, rises, from, until, votes } = question
  const came = findProduct(world, product_code)!.candles
    .some(({ day, close }) => day + 86_400 > from && day <= until && (rises ? close >= price : close <= price))
  for (const { uid, side, beans } of votes) {
    const person = world.people.get(uid)
    if (!person) continue
    const won = came === (side === 'yes')
    const stake = beanLogOf(world, person).find(change => change.title === title && change.delta === -beans && change.result === '待开奖')
    if (stake) stake.result = won ? '' : '落败'
    if (won) changeBeans(world, person, beans + gainOn(beans), { tag: '参与预测', title, side: side === 'yes' ? '能' : '不能', result: '胜利' })
  }
  question.came = came
}

/** All questions, newest first. Settles those that have ended. */
export function questionsOf(world: World) {
  const all = questions.of(world)
  for (const question of all) if (question.came === undefined && question.until < world.now()) settle(world, question)
  return all
}
