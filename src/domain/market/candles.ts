import type { MarketCandleChart } from '@/api/market'

/** Prices of one day, week or month. */
export interface Candle {
  /** The date, as the server formats it. */
  time: string
  open: number
  close: number
  high: number
  low: number
}

/** Rows have the order open, close, low, high. Rows with a missing price are left out. */
export function readCandles({ chart: { categories, series } }: MarketCandleChart): Candle[] {
  const rows = series.find(({ data }) => data.length)?.data ?? []
  return rows.flatMap((row, index) => {
    const [open, close, low, high] = row as [number, number, number, number]
    if (![open, close, low, high].every(Number.isFinite)) return []
    return { time: categories[index] || String(index + 1), open, close, low, high }
  })
}

/**
 * Moving average of the last `length` closing prices, for each candle. Undefined for the first `length - 1` candles.
 */
export function getMovingAverages(candles: readonly Candle[], length: number) {
  let sum = 0
  return candles.map(({ close }, index) => {
    sum += close - (candles[index - length]?.close ?? 0)
    return index < length - 1 ? undefined : sum / length
  })
}

/** 06-17, or 2026-06 for a month. Other texts stay unchanged. */
export function formatCandleDate(time: string, monthly = false) {
  const [, year, month, day] = /^(\d{4})[-/.]?(\d\d)(?:[-/.]?(\d\d))?/.exec(time) ?? []
  if (!month) return time
  return monthly || !day ? `${year}-${month}` : `${month}-${day}`
}
