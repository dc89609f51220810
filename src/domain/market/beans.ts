import type { BeansRecord } from '@/api/beans'
import type { PredictionPowerRecord } from '@/api/predictions'
import { formatFigure } from './figures'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user's balance of beans changed. Pages that show it reload it. */
    compute_beans_changed: void
  }
}

/** `power` is undefined when the reply doesn't include it. */
export const readBeans = ({ beans, prediction_power }: BeansRecord) => ({ balance: beans || 0, power: prediction_power || undefined })

/** In percent. Without `prediction_power`, the win rate or the share of wins. */
export function readPredictionPower({ prediction_power, summary: { win_rate, win_count = 0, total = 0 } }: PredictionPowerRecord) {
  return prediction_power ?? win_rate ?? (total > 0 ? Math.round(win_count / total * 100) : 0)
}

/** At most two decimals. */
const formatAssetNumber = (value: number) => formatFigure(Number(value.toFixed(2)))

export const formatBalance = (balance: number) =>
  Math.abs(balance) < 10_000 ? formatAssetNumber(balance) : `${formatAssetNumber(balance / 10_000)}万`

export const formatPower = (power: number) => `${formatAssetNumber(power)}%`
