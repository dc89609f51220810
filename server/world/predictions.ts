import type { Person, World } from '.'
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
  until: number
  votes: Vote[]
}

/** A question that time has answered. */
export interface PastQuestion {
  title: string
  until: number
  came: boolean
}

export interface Participation {
  title: string
  side: 'yes' | 'no'
  /** Missing until the day has come. */
  won?: boolean
  created_at: number
}

export const questions = state('questions', world => seedQuestions(world.now()))
/** Whether a category's prices rise or fall, by its code. */
export const opinions = state('opinions', world => seedOpinions(world.now()))
export const pastQuestions = state('past questions', seedPast)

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

/** Still open, the newest first. */
export const openOf = (world: World, { uid }: Person): (Participation & Pick<Vote, 'beans'>)[] => questions.of(world)
  .flatMap(({ title, votes }) => votes.filter(vote => vote.uid === uid).map(vote => ({ ...vote, title })))
  .sort((one, other) => other.created_at - one.created_at)
