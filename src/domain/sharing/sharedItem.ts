import { tradeKinds } from '@/domain/trade/tradeKinds'
import { buildMarketCardPayload } from './marketCard'
import { toSnapshot } from './marketShare'
import type { MarketShareChatSnapshot } from './marketShare'

/** Shared content, as the fields of a message. */
export interface SharedItem {
  /** The message type. */
  type: number
  content: string | number
}

type Query = Partial<Record<'type' | 'spId' | 'productId' | 'presellId' | 'combinationId', string>>

/** A message with a listing has type 9 for goods on offer, and 10 for a wish. */
const createItem = (listing: MarketShareChatSnapshot): SharedItem => ({
  type: String(listing.type) === '1' ? 9 : 10,
  content: JSON.stringify(buildMarketCardPayload(listing)),
})

/**
 * Finds the listing or product that the user shares: `snapshot`, which the previous page has stored, or the one whose
 * id is in the page's query. Only ids are read from the query. Anyone can write its texts, which would then be sent in
 * the user's name.
 */
export async function findSharedItem(
  { type: listingType, spId, ...query }: Query,
  snapshot?: MarketShareChatSnapshot,
): Promise<SharedItem | undefined> {
  if (snapshot) return createItem(snapshot)
  if (listingType) {
    const kind = listingType === '1' ? 'goods' : 'wish'
    return spId?.trim() ? createItem(toSnapshot(kind, (await tradeKinds[kind].getDetail(spId)).data)) : undefined
  }
  // Message types of presale, group-buying and ordinary products, with their ids.
  const products = [
    [7, query.presellId],
    [8, query.combinationId],
    [4, query.productId],
  ] as const
  for (const [messageType, id] of products) {
    const content = Number.parseInt(id ?? '', 10)
    if (content > 0) return { type: messageType, content }
  }
  return undefined
}
