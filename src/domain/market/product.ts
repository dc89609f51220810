import type { MarketCategory } from '@/api/market'
import { findRows, firstNonEmptyText, isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { directionOf, formatFigure, formatSigned, readFigure, UNKNOWN } from './figures'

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

/** The first value under these names that isn't missing. */
const present = (row: Fields, ...names: string[]) => names.map(name => row[name]).find(value => value != null)
/** The first that says something, as a text. */
const text = (rows: Fields[], ...names: string[]) => String(rows.flatMap(row => names.map(name => row[name])).find(Boolean) ?? '').trim()

/** A text that the server has written itself stays as it is. */
function changeText(change: unknown, decimals?: number, unit = '') {
  if (typeof change === 'string' && change.trim() && (!unit || change.includes(unit))) return change
  const figure = readFigure(change)
  return figure === undefined ? UNKNOWN : formatSigned(figure, decimals, unit)
}

/** Reads a row of the market's lists, which come in several spellings, and some with the product inside. */
export function readProduct(row: unknown, place = 0): MarketProduct {
  const outer = isRecord(row) ? row : {}
  const both = [outer, recordOf(outer, 'product', 'market_product', 'product_info')]
  const price = (...names: string[]) => both.map(one => present(one, ...names)).find(value => value != null)

  const change = present(outer, 'delta', 'change_24h', 'change', 'Change24H')
  const delta = changeText(change)
  const rate = changeText(present(outer, 'rate', 'change_pct_24h', 'change_pct', 'percent', 'ChangePct24H'), 2, '%')
    .replace(/^\+(?=0\.00%)/, delta.startsWith('-') && delta !== UNKNOWN ? '-' : '+') // a small fall of a dear product
  const latest = price('price', 'latest_price', 'LatestPrice')
  const [now, amount] = [readFigure(latest), readFigure(change)]
  const before = now === undefined || amount === undefined ? undefined : now - amount
  const prices = present(outer, 'prices_24h')
  const code = text(both, 'code', 'symbol', 'product_code', 'productCode', 'ProductCode', 'Code')

  return {
    key: text(both, 'id', 'ID') || code || `row ${place}`,
    code,
    name: text(both, 'name', 'title', 'product_name', 'productName', 'ProductName', 'Name'),
    categoryCode: text(both, 'categoryCode', 'CategoryCode', 'category_code'),
    price: formatFigure(latest),
    delta,
    rate,
    high: formatFigure(price('high', 'high_24h', 'High24H')),
    low: formatFigure(price('low', 'low_24h', 'Low24H')),
    direction: directionOf(delta === UNKNOWN ? rate : delta),
    // All that is known without them is where the price began and where it is.
    prices: Array.isArray(prices) ? prices.map(Number) : before === undefined ? [] : [before, now!],
    before,
  }
}

export const readProducts = (rows: unknown) => Array.isArray(rows) ? rows.map(readProduct) : []

/** The market's categories, also in an answer that wraps them; one without a code or a name can't be shown. */
export const readCategories = (answer: unknown) => findRows(answer, 'list').filter(isRecord)
  .map(({ code, name }): MarketCategory => ({ code: firstNonEmptyText(code), name: firstNonEmptyText(name) }))
  .filter(({ code, name }) => code && name)

/** What opens a product's page: these figures stand there until the newest ones come. */
export function productQuery({ code, name, categoryCode, price, delta, rate, high, low }: MarketProduct, category: { code: string, name: string }) {
  const its = categoryCode || category.code
  return { name, code, category: its, categoryCode: its, categoryName: category.name, price, delta, rate, high, low }
}
