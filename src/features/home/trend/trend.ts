import type { MarketCategory, MarketHome } from '@/api/market'

/** Price trend of one category. */
export interface Trend {
  category: MarketCategory
  /** Percent. */
  change: number
  /** Points of the chart, in any scale. May be empty. */
  run: number[]
  /** The latest data are loading, or couldn't be loaded. */
  isFormer?: boolean
}

/** A random category, but not the one that is shown, unless it is the only one. */
export function pickNext(categories: readonly MarketCategory[], shown = '', random = Math.random) {
  const others = categories.filter(({ code }) => code !== shown)
  const choice = others.length ? others : categories
  return choice[Math.floor(random() * choice.length)]
}

/** Undefined if the response has no trend. */
export function readTrend(category: MarketCategory, home: MarketHome | undefined): Trend | undefined {
  const change = home?.trend?.summary?.change_pct
  if (typeof change !== 'number') return undefined
  return { category, change: Math.round(change * 100) / 100, run: readRun(home!, change) }
}

/**
 * The sum of the top products' prices. The first point is computed from the category's change, so that the chart goes
 * in the same direction as the figure.
 */
function readRun({ products }: MarketHome, change: number) {
  const runs = products.map(({ prices_24h }) => prices_24h ?? []).filter(prices => prices.length > 1)
  const length = Math.min(...runs.map(prices => prices.length))
  if (!Number.isFinite(length)) return []
  const run = Array.from({ length }, (_, index) => runs.reduce((sum, prices) => sum + prices.at(index - length)!, 0))
  return [run.at(-1)! / (1 + change / 100), ...run]
}

export const formatTrend = (change: number) => `${change < 0 ? '↓' : '↑'}${change.toFixed(2)}%`
