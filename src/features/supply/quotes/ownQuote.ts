import type { MarketProductQuote } from '@/api/market'
import type { Id } from '@/api/parameters'
import { splitQuotePrice } from '@/domain/market/numbers'
import { getServerTime } from '@/platform/serverTime'
import { formatDate, readTime } from '@/ui/formatTime'
import type { Option } from '@/ui/option'

/** The user's quote for a product. */
export interface OwnQuote {
  id: string
  /** Code of the category. */
  category: string
  /** Code and name of the product. */
  code: string
  name: string
  /** As typed. */
  price: string
  /** The condition's code, and its display text. */
  status: string
  statusText: string
  /** Years of warranty. */
  years?: number
  /** 06-18 */
  date: string
}

/** 06-18 */
export const formatMonthDay = (time: Date | number | undefined) => (time === undefined ? '' : formatDate(time).slice(5))

export const readOwnQuote = (row: MarketProductQuote): OwnQuote => ({
  id: String(row.id ?? ''),
  category: row.category_code,
  code: row.product_code,
  name: row.product_name,
  price: String(row.quote_price ?? ''),
  status: row.product_status,
  statusText: row.product_status_label || row.product_status,
  years: row.warranty_years || undefined,
  // Without a time, the quote counts as today's.
  date: formatMonthDay(row.created_at ? readTime(row.created_at) : getServerTime()),
})

/** Public content of a quote, with the field names of its shared link. `spec` is the category. */
export function getPublicFields({
  name,
  price,
  category,
  statusText,
  years,
  date,
}: Omit<OwnQuote, 'id' | 'code' | 'status'>) {
  const { number, unit } = splitQuotePrice(price)
  return {
    title: name,
    price: number,
    price_unit: unit,
    spec: category.toUpperCase(),
    status: statusText,
    warranty: years ? `${years}年` : '',
    date,
  }
}

/** Converts categories, products and conditions to options. Some products only have an id. */
export const toQuoteOptions = (rows: readonly { code: string; name: string; id?: Id }[]) =>
  rows
    .map(({ code, name, id }): Option<string> => ({ value: code || String(id ?? ''), label: name || code }))
    .filter(({ value }) => value)
