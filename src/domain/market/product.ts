import type { MarketCategory, MarketProductRecord } from '@/api/market'
import { directionOf, changeText, formatFigure, UNKNOWN } from './figures'

/** A product with its price, in the words of a list. */
export interface MarketProduct {
  /** Only tells rows apart. */
  key: string
  /** What the server knows it by; without one it can neither be opened nor kept. */
  code: string
  name: string
  categoryCode: string
  price: string
  delta: string
  rate: string
  high: string
  low: string
  direction: 'up' | 'down' | 'flat'
  /** Of the last 24 hours, and what they are compared with. */
  prices: readonly number[]
  before?: number
}

export function readProduct(row: MarketProductRecord, place = 0): MarketProduct {
  const { latest_price: price, change_24h: change } = row
  const delta = changeText(change)
  const rate = changeText(row.change_pct_24h, 2, '%')
    .replace(/^\+(?=0\.00%)/, delta.startsWith('-') && delta !== UNKNOWN ? '-' : '+') // a small fall of a dear product
  const ends = price === undefined || change === undefined ? [] : [price - change, price].filter(Number.isFinite)
  const code = row.code.trim()
  return {
    key: String(row.id || code || `row ${place}`),
    code,
    name: row.name.trim(),
    categoryCode: row.category_code,
    price: formatFigure(price),
    delta,
    rate,
    high: formatFigure(row.high_24h),
    low: formatFigure(row.low_24h),
    direction: directionOf(delta === UNKNOWN ? rate : delta),
    prices: row.prices_24h ?? ends, // without them all that is known is where the price began and where it is
    before: ends[0],
  }
}

/** `first` is the place of the first row in its list, for rows that have neither an id nor a code. */
export const readProducts = (rows: readonly MarketProductRecord[], first = 0) => rows.map((row, place) => readProduct(row, first + place))

/** A category without a code or a name can't be shown. */
export const readCategories = (rows: readonly MarketCategory[]) => rows
  .map(({ code, name }): MarketCategory => ({ code: code.trim(), name: name.trim() }))
  .filter(({ code, name }) => code && name)
