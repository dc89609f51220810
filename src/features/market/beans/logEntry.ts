import type { BeansLogRecord } from '@/api/beans'
import { formatShortTime } from './formatShortTime'
import { readOutcome } from './outcome'
import type { Outcome } from './outcome'

/** A change of the balance of beans, ready to show. */
interface LogEntry {
  key: string
  text: string
  /** 发起预测 or 参与预测. Empty for other changes. */
  tag: string
  /** The user has created the prediction. Its entry is highlighted. */
  isOwnPrediction: boolean
  /** Without a unit: +360, -100. */
  amount: string
  isGain: boolean
  outcome?: Outcome
  /** The chosen side, and the time. */
  notes: string[]
}

function readTag(tag: string) {
  if (/发起|launch|create/i.test(tag)) return { tag: '发起预测', isOwnPrediction: true }
  return { tag: /参与|vote|join|predict/i.test(tag) ? '参与预测' : '', isOwnPrediction: false }
}

export function readLogEntry(
  { id, title, tag, delta = 0, predict_text: guess, result_text: result, created_at }: BeansLogRecord,
  index = 0,
): LogEntry {
  const time = formatShortTime(created_at)
  return {
    key: String(id || `row ${index}`),
    text: title.trim() || '算力豆变动记录',
    ...readTag(tag),
    amount: delta > 0 ? `+${delta}` : String(delta),
    isGain: delta > 0,
    outcome: result ? readOutcome(result) : undefined,
    notes: guess ? [`预测：${guess}`, time] : [time],
  }
}
