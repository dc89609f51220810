import type { PredictionPowerRecord } from '@/api/predictions'
import { formatNumber } from './numbers'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user's balance of beans changed. Pages that show it reload it. */
    compute_beans_changed: void
  }
}

/**
 * In percent. If the reply has no `prediction_power`, it is the win rate; without that, the share of predictions won.
 */
export function readPredictionPower({ prediction_power, summary }: PredictionPowerRecord) {
  const { win_rate, win_count = 0, total = 0 } = summary
  const wonShare = total > 0 ? Math.round((win_count / total) * 100) : 0
  return prediction_power ?? win_rate ?? wonShare
}

/** At most two decimals. */
const formatAssetNumber = (value: number) => formatNumber(Number(value.toFixed(2)))

export const formatBalance = (balance: number) =>
  Math.abs(balance) < 10_000 ? formatAssetNumber(balance) : `${formatAssetNumber(balance / 10_000)}万`

export const formatPredictionPower = (power: number) => `${formatAssetNumber(power)}%`
