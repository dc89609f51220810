import type { Id } from '@/api/parameters'
import type { UserQuoteRecord } from '@/api/supply'
import { formatExactPrice } from '@/ui/formatMoney'
import { formatDate, readTime } from '@/ui/formatTime'

/** A quote that the contact has made recently. */
interface RecentQuote {
  id: Id
  title: string
  /** Such as 2026-06-17, or the server's text if it is no date. */
  date: string
  price: string
}

export const readQuoteRecords = (records: readonly UserQuoteRecord[]): RecentQuote[] =>
  records.map(({ id, title, price, created_at }, index) => {
    const time = readTime(created_at)
    return {
      id: id ?? `quote ${index}`,
      title: title || '报价记录',
      date: time ? formatDate(time) : String(created_at ?? ''),
      price: withCurrency(price),
    }
  })

/** Such as ¥17,200 or 面议. */
function withCurrency(price: string) {
  const text = formatExactPrice(price)
  return /^\d/.test(text) ? `¥${text}` : text || '面议'
}
