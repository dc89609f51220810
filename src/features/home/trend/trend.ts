import type { MarketCategory, MarketHome } from '@/api/market'

/** Price trend of one category. */
export interface Trend {
  category: MarketCategory
  /** Percent. */
  changePercent: number
  /** Points of the chart, in any scale. May be empty. */
  points: number[]
  /** The latest data are loading, or couldn't be loaded. */
  isOutdated?: boolean
}

/** A random category, but not the one that is shown, unless it is the only one. */
export function pickNextCategory(categories: readonly MarketCategory[], shownCode = '', random = Math.random) {
  const others = categories.filter(({ code }) => code !== shownCode)
  const candidates = others.length ? others : categories
  return candidates[Math.floor(random() * candidates.length)]
}

/** Undefined if the server's reply has no trend. */
export function readTrend(category: MarketCategory, home: MarketHome | undefined): Trend | undefined {
  const change = home?.trend?.summary?.change_pct
  if (typeof change !== 'number') return undefined
  return { category, changePercent: Math.round(change * 100) / 100, points: readPoints(home!, change) }
}

/**
 * Points of the chart: the summed prices of the top products. The first point is computed from the category's change,
 * so that the chart goes in the same direction as the percentage beside it.
 */
function readPoints({ products }: MarketHome, change: number) {
  const priceLists = products.map(({ prices_24h }) => prices_24h ?? []).filter(prices => prices.length > 1)
  const length = Math.min(...priceLists.map(prices => prices.length))
  if (!Number.isFinite(length)) return []
  // The lists can have different lengths, but all end with the current price.
  const sums = Array.from({ length }, (_, index) =>
    priceLists.reduce((sum, prices) => sum + prices.at(index - length)!, 0),
  )
  return [sums.at(-1)! / (1 + change / 100), ...sums]
}

export const formatTrend = (change: number) => `${change < 0 ? '↓' : '↑'}${change.toFixed(2)}%`
