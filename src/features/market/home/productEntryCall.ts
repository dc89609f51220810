import { createMarketProductEntry } from '@/api/market'
import { createIdempotentCall } from '@/session/createIdempotentCall'

/** Suggests a product for the market. It is listed nowhere until it was reviewed. */
export const productEntryCall = createIdempotentCall('product_entry', { send: createMarketProductEntry, scope: JSON.stringify })
