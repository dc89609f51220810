import type { MarketCategory, MarketProductRecord } from '@/api/market'
import { getDirection, formatChange, formatNumber, UNKNOWN } from './numbers'

/** A product with formatted prices, for lists. */
export interface MarketProduct {
  /** Unique within the list only. */
  key: string
  /** Identifies the product in requests. Without it the product can't be opened or added to favourites. */
  code: string
  name: string
  categoryCode: string
  price: string
  /** Change of the price in 24 hours, in yuan: +1,305 */
  delta: string
  /** The same in percent: -0.61% */
  rate: string
  high: string
  low: string
  direction: 'up' | 'down' | 'flat'
  /** Prices of the last 24 hours. */
  prices: readonly number[]
  /** The price 24 hours ago. */
  basePrice?: number
}

export function readProduct(row: MarketProductRecord, index = 0): MarketProduct {
  const { latest_price: price, change_24h: change } = row
  const delta = formatChange(change)
  const roundedRate = formatChange(row.change_pct_24h, 2, '%')
  // A small fall of an expensive product keeps its sign.
  const rate = roundedRate === '+0.00%' && getDirection(delta) === 'down' ? '-0.00%' : roundedRate
  // The server may send a text such as 面议 in place of a number: without the check, the chart would get NaN.
  const basePrice = Number.isFinite(price) && Number.isFinite(change) ? price! - change! : undefined
  const code = row.code.trim()
  return {
    key: String(row.id || code || `row ${index}`),
    code,
    name: row.name.trim(),
    categoryCode: row.category_code,
    price: formatNumber(price),
    delta,
    rate,
    high: formatNumber(row.high_24h),
    low: formatNumber(row.low_24h),
    direction: getDirection(delta === UNKNOWN ? rate : delta),
    // Without a history, only the first and the last price are known.
    prices: row.prices_24h ?? (basePrice === undefined ? [] : [basePrice, price!]),
    basePrice,
  }
}

/** `startIndex` is the index of the first row in its list. It becomes the key of rows without an id and a code. */
export const readProducts = (rows: readonly MarketProductRecord[], startIndex = 0) =>
  rows.map((row, index) => readProduct(row, startIndex + index))

/** Removes categories without a code or a name. */
export const readCategories = (rows: readonly MarketCategory[]) =>
  rows
    .map(({ code, name }): MarketCategory => ({ code: code.trim(), name: name.trim() }))
    .filter(({ code, name }) => code && name)
