import type { BeansLogRecord } from '@/api/beans'
import { formatShortTime, readOutcome } from './words'
import type { Outcome } from './words'

/** Why the balance changed. */
interface Entry {
  key: string
  text: string
  /** 发起预测, 参与预测; empty for everything else. */
  tag: string
  /** The person asked, rather than answered. */
  asked: boolean
  /** Without its unit: +360, -100. */
  amount: string
  gain: boolean
  outcome?: Outcome
  /** What was guessed, and when. */
  notes: string[]
}

function readTag(tag: string) {
  if (/发起|launch|create/i.test(tag)) return { tag: '发起预测', asked: true }
  return { tag: /参与|vote|join|predict/i.test(tag) ? '参与预测' : '', asked: false }
}

export function readEntry({ id, title, tag, delta = 0, predict_text: guess, result_text: result, created_at }: BeansLogRecord, place = 0): Entry {
  const time = formatShortTime(created_at)
  return {
    key: String(id || `row ${place}`),
    text: title.trim() || '算力豆变动记录',
    ...readTag(tag),
    amount: delta > 0 ? `+${delta}` : String(delta),
    gain: delta > 0,
    outcome: result ? readOutcome(result) : undefined,
    notes: guess ? [`预测：${guess}`, time] : [time],
  }
}
