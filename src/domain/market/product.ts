import type { MarketCategory, MarketProductRecord } from '@/api/market'
import { directionOf, changeText, formatFigure, UNKNOWN } from './figures'

/** A product with formatted prices, for lists. */
export interface MarketProduct {
  /** Unique within the list only. */
  key: string
  /** The server's id. Without it the product can't be opened or added to favourites. */
  code: string
  name: string
  categoryCode: string
  price: string
  delta: string
  rate: string
  high: string
  low: string
  direction: 'up' | 'down' | 'flat'
  /** Prices of the last 24 hours, and the price before them. */
  prices: readonly number[]
  before?: number
}

export function readProduct(row: MarketProductRecord, index = 0): MarketProduct {
  const { latest_price: price, change_24h: change } = row
  const delta = changeText(change)
  const rate = changeText(row.change_pct_24h, 2, '%')
    .replace(/^\+(?=0\.00%)/, delta.startsWith('-') && delta !== UNKNOWN ? '-' : '+') // a small fall of an expensive product rounds to 0
  const ends = price === undefined || change === undefined ? [] : [price - change, price].filter(Number.isFinite)
  const code = row.code.trim()
  return {
    key: String(row.id || code || `row ${index}`),
    code,
    name: row.name.trim(),
    categoryCode: row.category_code,
    price: formatFigure(price),
    delta,
    rate,
    high: formatFigure(row.high_24h),
    low: formatFigure(row.low_24h),
    direction: directionOf(delta === UNKNOWN ? rate : delta),
    prices: row.prices_24h ?? ends, // without a history, only the first and the last price are known
    before: ends[0],
  }
}

/** `first` is the index of the first row in its list. It becomes the key of rows without an id and a code. */
export const readProducts = (rows: readonly MarketProductRecord[], first = 0) => rows.map((row, index) => readProduct(row, first + index))

/** Removes categories without a code or a name. */
export const readCategories = (rows: readonly MarketCategory[]) => rows
  .map(({ code, name }): MarketCategory => ({ code: code.trim(), name: name.trim() }))
  .filter(({ code, name }) => code && name)
