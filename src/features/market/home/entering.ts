import { createMarketProductEntry } from '@/api/market'
import { createOperation } from '@/session/operation'

/** Suggests a product for the market. It is listed nowhere until it was reviewed. */
export const entering = createOperation('product_entry', { send: createMarketProductEntry, about: JSON.stringify })
