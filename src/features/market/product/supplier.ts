import type { MarketSupplierQuote } from '@/api/market'
import { UNKNOWN } from '@/domain/market/numbers'
import { formatExactPrice } from '@/ui/formatMoney'

/** A supplier's offer for a product. */
export interface Supplier {
  key: string
  name: string
  /** 商 for merchants, 个 for other users. */
  badge: string
  isShop: boolean
  price: string
  /** The price is a number in yuan, not a text. */
  isAmount: boolean
  /** User to contact if the price is only given in a chat. */
  contactId?: string
}

/** Stands in place of a price that is only given in a chat. Some servers send this text themselves. */
const ASK_TEXT = '立即咨询'

export const readSuppliers = (rows: readonly MarketSupplierQuote[]) =>
  rows.map((row, index): Supplier => {
    const isShop = row.identity_type === 'merchant'
    const quoteText = row.quote_display?.trim() ?? ''
    const isOnRequest = quoteText === ASK_TEXT || row.quote_type === 'private_chat'
    return {
      key: String(row.id ?? `row ${index}`),
      name: row.name || '匿名报价',
      badge: row.identity_label || (isShop ? '商' : '个'),
      isShop,
      price: quoteText || (isOnRequest ? ASK_TEXT : formatExactPrice(row.quote_price) || UNKNOWN),
      isAmount: !quoteText && !isOnRequest,
      contactId: isOnRequest && row.uuid ? String(row.uuid) : undefined,
    }
  })
