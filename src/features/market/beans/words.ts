import { formatDeadline, readTime } from '@/ui/formatTime'

/** 06-18 09:40. Of what names no moment, the part where that would stand. */
export function formatShortTime(value: unknown) {
  const time = readTime(value)
  return time ? formatDeadline(time) : String(value ?? '').slice(5, 16) || '--'
}

export interface Outcome {
  text: string
  /** Won is red, lost is green, as on the market. */
  tone?: 'up' | 'down'
}

const won: Outcome = { text: '胜利', tone: 'up' }
const lost: Outcome = { text: '落败', tone: 'down' }

/** How a prediction ended, in the server's own words: 预测正确, 待开奖. */
export function readOutcome(words: string): Outcome {
  if (/[胜赢对]/.test(words)) return won
  return /[败输错]/.test(words) ? lost : { text: words }
}

/** The same from a word of its code. */
export function readStatus(status: unknown): Outcome | undefined {
  const word = String(status ?? '').toLowerCase()
  if (['win', 'success', 'victory', 'correct', 'right'].includes(word)) return won
  if (['lose', 'lost', 'failed', 'failure', 'wrong', 'defeat'].includes(word)) return lost
  return undefined
}
