import { tradeKinds } from '@/domain/trade/kinds'
import { buildMarketCardPayload } from './marketCard'
import { toSnapshot } from './marketShare'
import type { MarketShareChatSnapshot } from './marketShare'

/** Shared content, as the fields of a message. */
export interface SharedItem {
  type: number
  content: string | number
}

type Query = Partial<Record<'type' | 'spId' | 'productId' | 'presellId' | 'combinationId', string>>

const asItem = (listing: MarketShareChatSnapshot): SharedItem =>
  ({ type: String(listing.type) === '1' ? 9 : 10, content: JSON.stringify(buildMarketCardPayload(listing)) })

/**
 * Finds the shared listing or product: the one stored for this page, otherwise the one whose id is in the address. Only
 * ids are read from an address. Anyone can write its texts, which would then be sent in the user's name.
 */
export async function findItem({ type, spId, ...query }: Query, snapshot?: MarketShareChatSnapshot): Promise<SharedItem | undefined> {
  if (snapshot) return asItem(snapshot)
  if (type) {
    const kind = type === '1' ? 'goods' : 'wish'
    return spId?.trim() ? asItem(toSnapshot(kind, (await tradeKinds[kind].getDetail(spId)).data)) : undefined
  }
  const goods = [[7, query.presellId], [8, query.combinationId], [4, query.productId]] as const
  for (const [type, id] of goods) {
    const content = Number.parseInt(id ?? '', 10)
    if (content > 0) return { type, content }
  }
  return undefined
}
