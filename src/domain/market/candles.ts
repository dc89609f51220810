import { isRecord } from '@/domain/fields'
import { readFigure } from './figures'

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
export function readCandles(answer: unknown): Candle[] {
  const chart = isRecord(answer) && isRecord(answer.chart) ? answer.chart : {}
  const series = Array.isArray(chart.series) ? chart.series : []
  const rows: unknown[] = series.map(one => isRecord(one) ? one.data : undefined).find(Array.isArray) ?? []
  return rows.flatMap((row, place) => {
    const [open, close, low, high] = Array.isArray(row) ? row.map(readFigure) : []
    if (open === undefined || close === undefined || low === undefined || high === undefined) return []
    return { time: String((Array.isArray(chart.categories) && chart.categories[place]) || place + 1), open, close, low, high }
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
