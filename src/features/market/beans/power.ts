/*
 * Reads a person's prediction results from a reply whose field names and nesting may vary. It
 * finds the list of records and turns it into the history, then takes the totals from a summary.
 * Figures that the summary lacks are counted from the history or calculated from the other
 * figures, so the history must be read first.
 */
import { firstNonEmptyText, firstTruthy, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readFigure } from '@/domain/market/figures'
import { readSide, sideNames } from '../predictions/question'
import { formatShortTime, readOutcome, readStatus } from './words'
import type { Outcome } from './words'

/** A prediction that the person took part in. */
interface Match {
  /**
   * Ends with the position, so records with missing or repeated ids still get different keys.
   */
  key: string
  title: string
  guess: string
  outcome: Outcome
  time: string
}

export interface Score {
  count: number
  /** In percent. */
  rate: number
}

interface Power {
  total: number
  won: Score
  lost: Score
  history: Match[]
}

function readMatch(row: Fields, place: number): Match {
  // Used for the guess when the record has no text for it.
  const side = readSide(firstTruthy(row, 'side', 'choice', 'answer', 'selected_option', 'predict_result'))
  return {
    key: `${String(firstTruthy(row, 'id', 'record_id', 'prediction_id') ?? '')} ${place}`,
    title: firstNonEmptyText(...valuesOf(row, 'title', 'question', 'prediction_title', 'topic_title', 'market_title', 'product_title', 'content')) || '暂无预测标题',
    guess: String(firstTruthy(row, 'side_text', 'choice_text', 'answer_text', 'selected_option_text') ?? (side ? sideNames[side] : '待确认')),
    outcome: readStatus(firstTruthy(row, 'result_status', 'status', 'outcome', 'outcome_status', 'result'))
      ?? readOutcome(firstNonEmptyText(...valuesOf(row, 'result_text')) || '待开奖'),
    time: formatShortTime(firstTruthy(row, 'created_at', 'created_time', 'date', 'participated_at', 'updated_at', 'target_time')),
  }
}

export function readPower(payload: unknown): Power {
  const lists = ['records', 'list', 'items', 'history', 'histories', 'participations', 'participation_records', 'detail_list']
  const inner = recordOf(payload, 'data')
  // The first array wins, even an empty one. Lists inside `data` come after those at the top
  // level.
  const rows = [...valuesOf(payload, ...lists), inner.list, inner.records].find(Array.isArray) ?? []
  // Entries that aren't objects are dropped before positions are assigned.
  const history = rows.filter(isRecord).map(readMatch)

  // Without a summary object, the totals are looked up in the payload itself.
  const summary = valuesOf(payload, 'summary', 'stats', 'overview', 'record', 'data').find(isRecord) ?? payload
  // Skips names without a readable figure. A 0 is a figure, so it isn't replaced by a count.
  const figure = (...names: string[]) => valuesOf(summary, ...names).map(readFigure).find(value => value !== undefined)
  const counted = (tone: Outcome['tone']) => history.filter(({ outcome }) => outcome.tone === tone).length

  const wins = figure('win_count', 'wins', 'victory_count', 'success_count', 'correct_count') ?? counted('up')
  const losses = figure('lose_count', 'losses', 'defeat_count', 'failed_count', 'wrong_count') ?? counted('down')
  // Without a given total, outcomes that are neither won nor lost don't lower the rates.
  const total = figure('total', 'total_count', 'total_matches', 'total_battles', 'match_count') ?? wins + losses
  // A total of 0 gives 0 instead of a division by zero.
  const share = (count: number) => total ? Math.round(count / total * 100) : 0
  // A given rate is kept as it is. Calculated rates are rounded separately, so 1 and 7 of 8 give
  // 13 and 88, which add up to 101.
  return {
    total,
    won: { count: wins, rate: figure('win_rate', 'victory_rate', 'success_rate', 'correct_rate', 'win_percent') ?? share(wins) },
    lost: { count: losses, rate: figure('lose_rate', 'defeat_rate', 'failure_rate', 'wrong_rate', 'lose_percent') ?? share(losses) },
    history,
  }
}
