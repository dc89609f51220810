import { formatDeadline, readTime } from '@/ui/formatTime'

/** 06-18 09:40. From a text that isn't a time, takes the characters in the same position. */
export function formatShortTime(value: string) {
  const time = readTime(value)
  return time ? formatDeadline(time) : value.slice(5, 16) || '--'
}

export interface Outcome {
  text: string
  /** As on the market, red for up and green for down. */
  tone?: 'up' | 'down'
}

const winOutcome: Outcome = { text: '胜利', tone: 'up' }
const lossOutcome: Outcome = { text: '落败', tone: 'down' }

/** Outcome of a prediction: `win`, `lose`, or a text by the server, such as 预测正确 or 待开奖. */
export function readOutcome(result: string): Outcome {
  if (/^win$|[胜赢对]/.test(result)) return winOutcome
  return /^lose$|[败输错]/.test(result) ? lossOutcome : { text: result }
}
