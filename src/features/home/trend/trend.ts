import type { MarketCategory, MarketHome } from '@/api/market'

/** How the prices of one category have moved. */
export interface Trend {
  category: MarketCategory
  /** Percent. */
  change: number
  /** The run of its prices, of whatever height; may be empty. */
  run: number[]
  /** The newest answer isn't there yet, or has failed. */
  isFormer?: boolean
}

/** Any category but the one that is shown, as long as there is another one. */
export function pickNext(categories: readonly MarketCategory[], shown = '', random = Math.random) {
  const others = categories.filter(({ code }) => code !== shown)
  const choice = others.length ? others : categories
  return choice[Math.floor(random() * choice.length)]
}

/** Nothing when the answer doesn't say how the prices have moved. */
export function readTrend(category: MarketCategory, home: MarketHome | undefined): Trend | undefined {
  const change = home?.trend?.summary?.change_pct
  if (typeof change !== 'number') return undefined
  return { category, change: Math.round(change * 100) / 100, run: readRun(home!, change) }
}

/** The mean of the leading products. It begins where the whole category was, so that it goes the way that the figure says. */
function readRun({ products }: MarketHome, change: number) {
  const runs = products.map(({ prices_24h }) => prices_24h ?? []).filter(prices => prices.length > 1)
  const length = Math.min(...runs.map(prices => prices.length))
  if (!Number.isFinite(length)) return []
  const run = Array.from({ length }, (_, place) => runs.reduce((sum, prices) => sum + prices.at(place - length)!, 0))
  return [run.at(-1)! / (1 + change / 100), ...run]
}

export const formatTrend = (change: number) => `${change < 0 ? '↓' : '↑'}${change.toFixed(2)}%`
