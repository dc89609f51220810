import { firstGiven, firstNonEmptyText, firstTruthy, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { readSide, sideNames } from '../predictions/question'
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

function readTag(row: unknown) {
  const tag = String(firstTruthy(row, 'tag', 'tag_text') ?? '').trim()
  if (tag) return { tag: /发起|参与/.test(tag) ? tag : '', asked: tag.includes('发起') }
  const kind = String(firstTruthy(row, 'type_text', 'scene_text', 'category_text', 'action_text', 'type', 'scene', 'category', 'action') ?? '').toLowerCase()
  if (/发起|launch|create/.test(kind)) return { tag: '发起预测', asked: true }
  return { tag: /参与|vote|join|predict/.test(kind) ? '参与预测' : '', asked: false }
}

function readAmount(row: unknown) {
  const written = firstTruthy(row, 'amount_text', 'beans_text', 'delta_text')
  if (written) {
    const amount = String(written).replace(/\s/g, '').replace(/豆$/, '')
    return { amount, gain: !amount.startsWith('-') }
  }
  const delta = readNumber(firstGiven(row, 'delta', 'change_amount', 'beans', 'amount'))
  return { amount: delta > 0 ? `+${delta}` : String(delta), gain: delta > 0 }
}

function readGuess(row: unknown) {
  const side = readSide(firstTruthy(row, 'side', 'choice', 'answer', 'predict_side'))
  return String(firstTruthy(row, 'predict_text', 'side_text', 'choice_text') ?? (side ? sideNames[side] : ''))
}

export function readEntry(row: unknown, place = 0): Entry {
  const result = String(firstTruthy(row, 'result_text', 'status_text', 'result', 'status', 'outcome') ?? '').trim()
  const guess = readGuess(row)
  const time = formatShortTime(firstTruthy(row, 'created_at', 'created_time', 'date', 'time', 'logged_at'))
  return {
    key: String(firstTruthy(row, 'id', 'log_id', 'record_id') ?? `row ${place}`),
    text: firstNonEmptyText(...valuesOf(row, 'title', 'question', 'prediction_title', 'market_title', 'topic_title', 'content', 'remark', 'description', 'name')) || '算力豆变动记录',
    ...readTag(row),
    ...readAmount(row),
    outcome: result ? readOutcome(result) : undefined,
    notes: guess ? [`预测：${guess}`, time] : [time],
  }
}
