import type { PredictionPowerRecord } from '@/api/predictions'
import { sideNames } from '../predictions/question'
import { formatShortTime } from './formatShortTime'
import { readOutcome } from './outcome'
import type { Outcome } from './outcome'

/** A prediction on which the user has voted. */
interface PastPrediction {
  key: string
  title: string
  guess: string
  outcome: Outcome
  time: string
}

export interface Score {
  count: number
  /** Percent. */
  rate: number
}

interface PredictionResults {
  /** Number of predictions. */
  total: number
  won: Score
  lost: Score
  history: PastPrediction[]
}

const readPastPrediction = (
  { id, title, side, result_status, result_text, created_at }: PredictionPowerRecord['records'][number],
  index: number,
): PastPrediction => ({
  key: `${id ?? ''} ${index}`,
  title: title.trim() || '暂无预测标题',
  guess: side ? (sideNames[side] ?? side) : '待确认',
  // Another status, such as `pending`, says less than the server's text.
  outcome: readOutcome(result_status === 'win' || result_status === 'lose' ? result_status : result_text || '待开奖'),
  time: formatShortTime(created_at),
})

/**
 * How many of the user's predictions were right and wrong. Totals that the reply lacks are counted from the history.
 */
export function readPredictionResults({ summary, records }: PredictionPowerRecord): PredictionResults {
  const history = records.map(readPastPrediction)
  /** `up` is a win, and `down` a loss. */
  const countOutcomes = (tone: Outcome['tone']) => history.filter(({ outcome }) => outcome.tone === tone).length
  const { win_count: wins = countOutcomes('up'), lose_count: losses = countOutcomes('down') } = summary
  const { total = wins + losses } = summary
  const toPercent = (count: number) => (total ? Math.round((count / total) * 100) : 0)
  return {
    total,
    won: { count: wins, rate: summary.win_rate ?? toPercent(wins) },
    lost: { count: losses, rate: summary.lose_rate ?? toPercent(losses) },
    history,
  }
}
