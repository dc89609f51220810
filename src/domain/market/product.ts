import type { MarketCategory } from '@/api/market'
import { findRows, firstGiven, firstNonEmptyText, firstTruthy, isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { directionOf, changeText, formatFigure, readFigure, UNKNOWN } from './figures'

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

/** The first that says something, as a text. */
const text = (rows: Fields[], ...names: string[]) => String(rows.map(row => firstTruthy(row, ...names)).find(Boolean) ?? '').trim()

/** Reads a row of the market's lists, which come in several spellings, and some with the product inside. */
export function readProduct(row: unknown, place = 0): MarketProduct {
  const outer = isRecord(row) ? row : {}
  const both = [outer, recordOf(outer, 'product', 'market_product', 'product_info')]
  const price = (...names: string[]) => both.map(one => firstGiven(one, ...names)).find(value => value != null)

  const change = firstGiven(outer, 'delta', 'change_24h', 'change', 'Change24H')
  const delta = changeText(change)
  const rate = changeText(firstGiven(outer, 'rate', 'change_pct_24h', 'change_pct', 'percent', 'ChangePct24H'), 2, '%')
    .replace(/^\+(?=0\.00%)/, delta.startsWith('-') && delta !== UNKNOWN ? '-' : '+') // a small fall of a dear product
  const latest = price('price', 'latest_price', 'LatestPrice')
  const [now, amount] = [readFigure(latest), readFigure(change)]
  const ends = now === undefined || amount === undefined ? [] : [now - amount, now]
  const prices = firstGiven(outer, 'prices_24h')
  const code = text(both, 'code', 'symbol', 'product_code', 'ProductCode', 'Code')

  return {
    key: text(both, 'id', 'ID') || code || `row ${place}`,
    code,
    name: text(both, 'name', 'title', 'product_name', 'ProductName', 'Name'),
    categoryCode: text(both, 'category_code', 'CategoryCode'),
    price: formatFigure(latest),
    delta,
    rate,
    high: formatFigure(price('high', 'high_24h', 'High24H')),
    low: formatFigure(price('low', 'low_24h', 'Low24H')),
    direction: directionOf(delta === UNKNOWN ? rate : delta),
    prices: Array.isArray(prices) ? prices.map(Number) : ends, // without them all that is known is where the price began and where it is
    before: ends[0],
  }
}

export const readProducts = (rows: unknown) => Array.isArray(rows) ? rows.map(readProduct) : []

/** The market's categories, also in an answer that wraps them; one without a code or a name can't be shown. */
export const readCategories = (answer: unknown) => findRows(answer, 'list').filter(isRecord)
  .map(({ code, name }): MarketCategory => ({ code: firstNonEmptyText(code), name: firstNonEmptyText(name) }))
  .filter(({ code, name }) => code && name)
