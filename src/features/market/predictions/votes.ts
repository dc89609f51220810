import { findRows, firstNonEmptyText, firstPresent, firstTruthy, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { formatInChina, readTime, zoneNote } from '@/ui/formatTime'
import { readBoth, readSide } from './question'
import type { Question, Side } from './question'

/** Somebody's stake. */
export interface Stake {
  /** Tells rows apart. */
  key: string
  name: string
  face: string
  side: Side
  beans: number
  /** 06-18 09:32:10 */
  time: string
}

const present = (record: unknown, ...names: string[]) => firstPresent(...valuesOf(record, ...names))

function formatStakeTime(value: unknown) {
  const time = readTime(value)
  return time ? zoneNote(time) + formatInChina(time).slice(5) : String(value ?? '')
}

export function readStake(row: unknown, place = 0): Stake {
  const time = present(row, 'created_at', 'time')
  const id = firstTruthy(row, 'id', 'record_id', 'uid', 'user_id')
  return {
    key: id ? `${String(id)}-${String(time ?? place)}` : `row ${place}`,
    name: firstNonEmptyText(...valuesOf(row, 'nickname', 'user', 'username', 'name')),
    face: firstNonEmptyText(...valuesOf(row, 'avatar', 'user_avatar', 'headimgurl', 'head_img')),
    side: readSide(valuesOf(row, 'side', 'result', 'vote_result', 'choice').find(value => value != null && value !== '')) ?? 'yes',
    beans: Math.max(0, readNumber(present(row, 'cost_beans', 'beans', 'amount'))),
    time: formatStakeTime(time),
  }
}

const whole = (share: number) => Math.min(100, Math.max(0, Math.round(share)))

/** In whole percents. Where the server doesn't say them, the people are counted. */
function readShares(payload: unknown, stakes: readonly Stake[]): Question['shares'] {
  const both = [payload, recordOf(payload, 'prediction')]
  const share = (...names: string[]) => both.map(record => present(record, ...names)).find(value => value !== undefined)
  const [yes, no] = readBoth(share('bull_pct', 'bull_percent', 'yes_pct', 'yes_percent'), share('bear_pct', 'bear_percent', 'no_pct', 'no_percent'))
  if (yes !== undefined) return [whole(yes), no === undefined ? 100 - whole(yes) : whole(no)]
  if (no !== undefined) return [100 - whole(no), whole(no)]
  if (!stakes.length) return [50, 50]
  const counted = whole(stakes.filter(({ side }) => side === 'yes').length / stakes.length * 100)
  return [counted, 100 - counted]
}

interface Votes {
  title: string
  mine?: Side
  shares: Question['shares']
  /** The newest first. */
  stakes: Stake[]
  total: number
}

export function readVotes(payload: unknown): Votes {
  const rows = findRows(payload, 'list', 'records', 'items').filter(isRecord)
  const timeOf = (row: unknown) => readTime(present(row, 'created_at', 'time'))?.getTime() ?? 0
  const stakes = rows
    .map((row, place) => ({ stake: readStake(row, place), at: timeOf(row) }))
    .sort((one, other) => other.at - one.at || (one.stake.key < other.stake.key ? -1 : 1))
    .map(({ stake }) => stake)
  const question = recordOf(payload, 'prediction')
  const side = [payload, question].flatMap(record => valuesOf(record, 'my_side', 'user_side', 'vote_side', 'side')).find(Boolean)
  return {
    title: firstNonEmptyText(...valuesOf(payload, 'title', 'prediction_title', 'question'), question.title),
    mine: readSide(side),
    shares: readShares(payload, stakes),
    stakes,
    total: readNumber(present(payload, 'total', 'count')) || stakes.length,
  }
}
