import { readListingContent } from '@/api/chats'
import type { MessageListing, MessageRecord } from '@/api/chats'
import type { TradeListing } from '@/api/trade'
import { formatCondition, isOnShelf } from '@/domain/trade/listing'
import type { MarketCardContent } from '@/domain/trade/MarketCard.vue'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { onAppEvent } from '@/platform/events'
import { invalidateFacts } from './useMarketFacts'

interface ListingCard extends MarketCardContent {
  kind: TradeKind
  /** Empty when the message has no id. */
  id: string
  ownerUid: string
}

export function readListingCard({ msn_type, msn, second_hand_product }: MessageRecord): ListingCard {
  const kind: TradeKind = msn_type === 9 ? 'goods' : 'wish' // 10: a wish to buy something
  const listing = second_hand_product ?? readListingContent(msn) ?? {}
  return {
    kind,
    id: /^\d+$/.test(String(listing.id)) ? String(listing.id) : '',
    ownerUid: String(listing.uid ?? ''),
    ...readFacts(kind, listing),
  }
}

function readFacts(kind: TradeKind, listing: MessageListing): MarketCardContent {
  const { title, main_img: image, price, desc, release_time: released } = listing
  const typeLabel = kind === 'goods' ? '二手商品' : '求购信息'
  return {
    typeLabel,
    title: title || typeLabel,
    image,
    price,
    lines: [desc ?? '', formatCondition(listing), released ? `发布于 ${released}` : ''].filter(Boolean),
  }
}

export const getListingKey = ({ kind, id }: Pick<ListingCard, 'kind' | 'id'>) => id && `${kind}:${id}`

/** The changes that matter to the card. */
const readChanges = ({ price, status }: Partial<TradeListing>): Partial<MarketCardContent> => ({
  ...(price !== undefined && { price }),
  ...(status !== undefined && { offlineReason: isOnShelf({ status }) ? '' : '已下架' }),
})

/** Loads the listing, because the message's content may be forged. The owner also sees unpublished listings. */
export async function fetchListing({ kind, id }: ListingCard, isOwn: boolean): Promise<MarketCardContent> {
  const { getOwnDetail, getDetail } = tradeKinds[kind]
  const { data } = await (isOwn ? getOwnDetail : getDetail)(id)
  return { ...readFacts(kind, data), ...readChanges(data) }
}

// When a page announces a change, all cards of the listing show it, also those that aren't visible now.
onAppEvent('record_changed', ({ kind: recordType, id, change }) => {
  const kind = (['goods', 'wish'] as const).find(kind => tradeKinds[kind].recordType === recordType)
  if (!kind) return
  // Without a change the listing was deleted, which looks like one off the shelf.
  const listingChange = (change as Partial<TradeListing> | undefined) ?? { status: 2 }
  invalidateFacts(getListingKey({ kind, id }), readChanges(listingChange))
})
