import { createMarketProductEntry } from '@/api/market'
import { createOperation } from '@/session/operation'

/** A product for the market. Until somebody has looked at it, it stands nowhere. */
export const entering = createOperation('product_entry', { send: createMarketProductEntry, about: JSON.stringify })
