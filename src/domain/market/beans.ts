import { firstPresent, isRecord, valuesOf } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'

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

/** At most two decimals. */
const formatAssetNumber = (value: unknown) => String(Number(readNumber(value).toFixed(2)))

export const formatBalance = (balance: number) =>
  Math.abs(balance) < 10_000 ? formatAssetNumber(balance) : `${formatAssetNumber(balance / 10_000)}万`

export const formatPower = (power: number | string) =>
  typeof power === 'string' && power.includes('%') ? power : `${formatAssetNumber(power)}%`
