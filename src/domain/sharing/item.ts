import { tradeKinds } from '@/domain/trade/kinds'
import { buildMarketCardPayload } from './marketCard'
import { toSnapshot } from './marketShare'
import type { MarketShareChatSnapshot } from './marketShare'

/** What is shared, as a message has it. */
export interface SharedItem {
  type: number
  content: string | number
}

type Query = Partial<Record<'type' | 'spId' | 'productId' | 'presellId' | 'combinationId', string>>

const asItem = (listing: MarketShareChatSnapshot): SharedItem =>
  ({ type: String(listing.type) === '1' ? 9 : 10, content: JSON.stringify(buildMarketCardPayload(listing)) })

/**
 * A listing, or something from the mall: the one that was `kept` for the page, else the one that its address names. More an
 * address doesn't say: its words could be anybody's, and would go out in the person's own name.
 */
export async function findItem({ type, spId, ...query }: Query, kept?: MarketShareChatSnapshot): Promise<SharedItem | undefined> {
  if (kept) return asItem(kept)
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
