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

/** Whether a price gets somewhere in time. */
export interface Question {
  id: number
  /** Who asked. */
  uid: number
  product_code: string
  title: string
  /** What the price has to close at, or beyond. */
  price: number
  rises: boolean
  from: number
  until: number
  votes: Vote[]
  /** Missing until time has answered. */
  came?: boolean
}

/** A question that time has answered. */
export interface PastQuestion {
  title: string
  until: number
  came: boolean
}

interface Participation {
  title: string
  side: 'yes' | 'no'
  /** Missing until the day has come. */
  won?: boolean
  created_at: number
}

const questions = state('questions', seedQuestions)
/** Whether a category's prices rise or fall, by its code. */
export const opinions = state('opinions', world => seedOpinions(world.begun))
const pastQuestions = state('past questions', seedPast)

/** In whole percents that make 100; each bean counts. */
export function sharesOf(votes: readonly Vote<string>[], side: string) {
  const sum = (some: readonly Vote<string>[]) => some.reduce((beans, vote) => beans + vote.beans, 0)
  const all = sum(votes)
  return all ? Math.min(99, Math.max(1, Math.round(sum(votes.filter(vote => vote.side === side)) / all * 100))) : 50
}

/** How the person took part in what is over, the newest first. Who is wrong now and then is so evenly. */
export function pastOf(world: World, { prediction_power }: Person): (Participation & { won: boolean })[] {
  if (!prediction_power) return []
  const past = pastQuestions.of(world)
  const wrong = past.length - Math.round(past.length * prediction_power / 100)
  const wrongUpTo = (place: number) => Math.floor((place + 5) * wrong / past.length)
  return past.map(({ title, until, came }, place) => {
    const won = wrongUpTo(place + 1) === wrongUpTo(place)
    return { title, side: won === came ? 'yes' : 'no', won, created_at: until }
  })
}

/** In the questions of these days, the newest first. */
export const votesOf = (world: World, { uid }: Person): (Participation & Pick<Vote, 'beans'>)[] => questions.of(world)
  .flatMap(({ title, came, votes }) => votes.filter(vote => vote.uid === uid)
    .map(vote => ({ ...vote, title, won: came === undefined ? undefined : came === (vote.side === 'yes') })))
  .sort((one, other) => other.created_at - one.created_at)

/** Whoever was right gets this on top of their stake. */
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

/** All questions, the newest first. Those whose day has come are answered and paid out by now. */
export function questionsOf(world: World) {
  const all = questions.of(world)
  for (const question of all) if (question.came === undefined && question.until < world.now()) settle(world, question)
  return all
}
