import type { MarketCandleChart } from '@/api/market'

/** A candle of one day, week or month. */
export interface Candle {
  /** Its day, as the server writes it. */
  time: string
  open: number
  close: number
  high: number
  low: number
}

/** Rows are open, close, low, high. One that lacks a price is left out: nobody paid 0. */
export function readCandles({ chart: { categories, series } }: MarketCandleChart): Candle[] {
  const rows = series.find(({ data }) => data.length)?.data ?? []
  return rows.flatMap((row, place) => {
    const [open, close, low, high] = row as [number, number, number, number]
    if (![open, close, low, high].every(Number.isFinite)) return []
    return { time: categories[place] || String(place + 1), open, close, low, high }
  })
}

/** Of every candle, the mean of the last closes up to it; missing where there are too few. */
export function averages(candles: readonly Candle[], length: number) {
  let sum = 0
  return candles.map(({ close }, place) => {
    sum += close - (candles[place - length]?.close ?? 0)
    return place < length - 1 ? undefined : sum / length
  })
}

/** 06-17, and 2026-06 for a month. What is no date stays as it is. */
export function shortDay(time: string, monthly = false) {
  const [, year, month, day] = /^(\d{4})[-/.]?(\d\d)(?:[-/.]?(\d\d))?/.exec(time) ?? []
  if (!month) return time
  return monthly || !day ? `${year}-${month}` : `${month}-${day}`
}
