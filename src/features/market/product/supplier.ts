import { firstTruthy, isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { formatExactPrice } from '@/ui/formatMoney'

/** Who offers the product, and for how much. */
export interface Supplier {
  key: string
  name: string
  badge: string
  isShop: boolean
  price: string
  /** The price is a number of yuan, and no words. */
  isAmount: boolean
  /** Whom to ask, where the price is only told in a chat. */
  ask?: string
}

const personOf = (row: Fields) => firstTruthy(row, 'uuid', 'user_uuid', 'target_uuid', 'to_uuid', 'uid', 'user_id', 'user_uid', 'open_uid')
const ASK = '立即咨询'

function readSupplier(row: Fields, place: number): Supplier {
  const isShop = Boolean(row.is_merchant) || ['merchant', 'company'].includes(String(row.identity_type ?? '').toLowerCase())
  const words = String(firstTruthy(row, 'quote_display') ?? '').trim()
  const kind = String(firstTruthy(row, 'quote_type', 'type') ?? '').toLowerCase()
  const mustAsk = words === ASK || ['private_chat', 'privatechat', 'chat', 'consult'].includes(kind)
  const person = personOf(row) ?? personOf(recordOf(row, 'user', 'member', 'author', 'publisher', 'service', 'quote_user', 'quoter', 'supplier'))
  return {
    key: String(row.id ?? `row ${place}`),
    name: String(row.name || '匿名报价'),
    badge: String(row.identity_label || (isShop ? '商' : '个')),
    isShop,
    price: words || (mustAsk ? ASK : formatExactPrice(row.quote_price)),
    isAmount: !words && !mustAsk,
    ask: mustAsk && person ? String(person) : undefined,
  }
}

export const readSuppliers = (rows: unknown) => (Array.isArray(rows) ? rows : []).filter(isRecord).map(readSupplier)
