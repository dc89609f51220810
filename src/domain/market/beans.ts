import { firstPresent, isRecord, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { formatFigure } from './figures'

declare module '@/platform/events' {
  interface AppEvents {
    /** The person's beans have become more or fewer: whoever shows them loads them again. */
    compute_beans_changed: void
  }
}

/** The server's answers about beans and prediction power have many forms. */

const powerFields = ['prediction_power', 'predict_power', 'forecast_power', 'prediction_score', 'predict_score']

/** The balance, and the prediction power where the answer brings it along. */
export function readBeans(data: unknown): { balance: number, power?: number | string } {
  if (!isRecord(data)) return { balance: readNumber(data) }
  return { balance: readNumber(firstPresent(...valuesOf(data, 'beans', 'balance', 'compute_beans', 'amount'))), power: firstPresent(...valuesOf(data, ...powerFields)) || undefined }
}

/** Says it outright, or as a rate, or as how many of all predictions came true. */
export function readPredictionPower(data: unknown): number {
  if (!isRecord(data)) return typeof data === 'object' ? 0 : readNumber(data)
  const summary = ['summary', 'stats', 'overview', 'record', 'data'].map(name => data[name]).find(isRecord) ?? data
  const fields = [...powerFields, 'power', 'score']
  const power = firstPresent(...valuesOf(data, ...fields))
    ?? firstPresent(...valuesOf(summary, ...fields, 'win_rate', 'victory_rate', 'success_rate', 'correct_rate', 'win_percent'))
  if (power !== undefined) return readNumber(power)

  const count = (...names: string[]) => names.map(name => readNumber(summary[name])).find(Boolean) ?? 0
  const wins = count('win_count', 'wins', 'victory_count', 'success_count', 'correct_count')
  const total = count('total', 'total_count', 'total_matches', 'total_battles', 'match_count')
  return total > 0 ? Math.round(wins / total * 100) : 0
}

/** At most two decimals. */
const formatAssetNumber = (value: unknown) => formatFigure(Number(readNumber(value).toFixed(2)))

export const formatBalance = (balance: number) =>
  Math.abs(balance) < 10_000 ? formatAssetNumber(balance) : `${formatAssetNumber(balance / 10_000)}万`

export const formatPower = (power: number | string) =>
  typeof power === 'string' && power.includes('%') ? power : `${formatAssetNumber(power)}%`
