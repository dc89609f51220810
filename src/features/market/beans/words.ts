import { formatDeadline, readTime } from '@/ui/formatTime'

/** 06-18 09:40. Of what names no moment, the part where that would stand. */
export function formatShortTime(value: string) {
  const time = readTime(value)
  return time ? formatDeadline(time) : value.slice(5, 16) || '--'
}

export interface Outcome {
  text: string
  /** Won is red, lost is green, as on the market. */
  tone?: 'up' | 'down'
}

const won: Outcome = { text: '胜利', tone: 'up' }
const lost: Outcome = { text: '落败', tone: 'down' }

/** How a prediction ended: `win`, `lose`, or the server's own words, such as 预测正确 and 待开奖. */
export function readOutcome(result: string): Outcome {
  if (/^win$|[胜赢对]/.test(result)) return won
  return /^lose$|[败输错]/.test(result) ? lost : { text: result }
}
