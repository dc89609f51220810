import { readListingContent } from '@/api/chats'
import type { MessageListing, MessageRecord } from '@/api/chats'
import type { TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { conditionLine, isOnShelf } from '@/domain/trade/listing'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'
import { onAppEvent } from '@/platform/events'
import { invalidateFacts } from './useMarketFacts'

interface ListingCard extends MarketCardFacts {
  kind: TradeKind
  /** Empty when the message has no id. */
  id: string
  ownerUid: string
}

export function readListingCard({ msn_type, msn, second_hand_product }: MessageRecord): ListingCard {
  const kind: TradeKind = msn_type === 9 ? 'goods' : 'wish'
  const listing = second_hand_product ?? readListingContent(msn) ?? {}
  return {
    kind,
    id: /^\d+$/.test(String(listing.id)) ? String(listing.id) : '',
    ownerUid: String(listing.uid ?? ''),
    ...readFacts(kind, listing),
  }
}

function readFacts(kind: TradeKind, listing: MessageListing): MarketCardFacts {
  const { title, main_img: image, price, desc, release_time: released } = listing
  const typeLabel = kind === 'goods' ? '二手商品' : '求购信息'
  return {
    typeLabel,
    title: title || typeLabel,
    image,
    price,
    lines: [desc ?? '', conditionLine(listing), released ? `发布于 ${released}` : ''].filter(Boolean),
  }
}

export const getListingKey = ({ kind, id }: Pick<ListingCard, 'kind' | 'id'>) => id && `${kind}:${id}`

/** Reads the change that another page has announced. */
const readChanges = ({ price, status }: Partial<TradeListing>): Partial<MarketCardFacts> => ({
  ...price !== undefined && { price },
  ...status !== undefined && { over: isOnShelf({ status }) ? '' : '已下架' },
})

/** Loads the listing, because the message's content may be forged. The owner also sees unpublished listings. */
export async function fetchListing({ kind, id }: ListingCard, isOwn: boolean): Promise<MarketCardFacts> {
  const { getOwn, getDetail } = tradeKinds[kind]
  const { data } = await (isOwn ? getOwn : getDetail)(id)
  return { ...readFacts(kind, data), ...readChanges(data) }
}

// Changes that pages announce also apply to cards that aren't visible now.
onAppEvent('record_changed', ({ kind: record, id, change }) => {
  const kind = (['goods', 'wish'] as const).find(kind => tradeKinds[kind].record === record)
  const listingChange = change as Partial<TradeListing> | undefined ?? { status: 2 } // without a change, the listing was deleted
  if (kind) invalidateFacts(getListingKey({ kind, id }), readChanges(listingChange))
})
