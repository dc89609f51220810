import { findRows, firstNonEmptyText, firstPresent, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { formatExactPrice } from '@/ui/formatMoney'
import { formatDate, readTime } from '@/ui/formatTime'

/** What somebody has offered to others lately. */
interface QuoteRecord {
  id: string | number
  title: string
  /** 2026-06-17, or the server's own words. */
  date: string
  price: string
}

const titles = ['title', 'post_title', 'supply_title', 'product_name', 'goods_name']
const times = ['created_at', 'create_time', 'quote_time', 'updated_at']
const prices = ['price', 'quote_price', 'amount', 'money', 'total_price']

export const readQuoteRecords = (data: unknown): QuoteRecord[] => findRows(data, 'list', 'records', 'items').filter(isRecord).map((row, place) => {
  const post = recordOf(row, 'supply', 'supply_info', 'post', 'post_info', 'detail')
  const time = firstNonEmptyText(...valuesOf(row, ...times))
  const read = readTime(time)
  return {
    id: firstPresent(row.id, ...valuesOf(row, 'quote_id', 'post_id')) ?? `quote ${place}`,
    title: firstNonEmptyText(...valuesOf(row, ...titles), ...valuesOf(post, ...titles)) || '报价记录',
    date: read ? formatDate(read) : time,
    price: withCurrency(firstNonEmptyText(...valuesOf(row, ...prices))),
  }
})

/** ¥17,200, 面议 */
function withCurrency(price: string) {
  const text = formatExactPrice(price)
  return /^\d/.test(text) ? `¥${text}` : text || '面议'
}
