import { createMarketProductEntry } from '@/api/market'
import { createIdempotentCall } from '@/session/createIdempotentCall'

/**
 * Suggests a product for the market. No list shows it before its review, so it can't be looked up after a lost reply.
 */
export const productSuggestionCall = createIdempotentCall('product_entry', {
  send: createMarketProductEntry,
  scope: JSON.stringify,
  action: ({ product_name }) => `录入“${String(product_name)}”`,
})
