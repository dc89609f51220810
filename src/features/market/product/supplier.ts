import type { MarketSupplierQuote } from '@/api/market'
import { formatExactPrice } from '@/ui/formatMoney'

/** A supplier's offer for a product. */
export interface Supplier {
  key: string
  name: string
  badge: string
  isShop: boolean
  price: string
  /** The price is a number in yuan, not a text. */
  isAmount: boolean
  /** User to contact if the price is only given in a chat. */
  ask?: string
}

const ASK = '立即咨询'

export const readSuppliers = (rows: readonly MarketSupplierQuote[]) => rows.map((row, index): Supplier => {
  const isShop = row.identity_type === 'merchant'
  const quoteText = row.quote_display?.trim() ?? ''
  const mustAsk = quoteText === ASK || row.quote_type === 'private_chat'
  return {
    key: String(row.id ?? `row ${index}`),
    name: row.name || '匿名报价',
    badge: row.identity_label || (isShop ? '商' : '个'),
    isShop,
    price: quoteText || (mustAsk ? ASK : formatExactPrice(row.quote_price)),
    isAmount: !quoteText && !mustAsk,
    ask: mustAsk && row.uid ? String(row.uid) : undefined,
  }
})
