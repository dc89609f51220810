import type { BeansRecord } from '@/api/beans'
import type { PredictionPowerRecord } from '@/api/predictions'
import { formatFigure } from './figures'

declare module '@/platform/events' {
  interface AppEvents {
    /** The person's beans have become more or fewer: whoever shows them loads them again. */
    compute_beans_changed: void
  }
}

/** The prediction power is missing where the reply doesn't bring it along. */
export const readBeans = ({ beans, prediction_power }: BeansRecord) => ({ balance: beans || 0, power: prediction_power || undefined })

/** In percent. Without a power of its own it is the rate of wins, or their share of all predictions. */
export function readPredictionPower({ prediction_power, summary: { win_rate, win_count = 0, total = 0 } }: PredictionPowerRecord) {
  return prediction_power ?? win_rate ?? (total > 0 ? Math.round(win_count / total * 100) : 0)
}

/** At most two decimals. */
const formatAssetNumber = (value: number) => formatFigure(Number(value.toFixed(2)))

export const formatBalance = (balance: number) =>
  Math.abs(balance) < 10_000 ? formatAssetNumber(balance) : `${formatAssetNumber(balance / 10_000)}万`

export const formatPower = (power: number) => `${formatAssetNumber(power)}%`
