import type { TradeListing } from '@/api/trade'
import { firstNonEmptyText, firstPresent, firstSet, parseRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { conditionLine, isOnShelf } from '@/domain/trade/listing'
import type { MarketCardFacts } from '@/domain/trade/MarketCard.vue'
import { onAppEvent } from '@/platform/events'
import { renew } from './useMarketFacts'

interface ListingCard extends MarketCardFacts {
  kind: TradeKind
  /** Empty when the message names no listing. */
  id: string
  ownerUid: string
}

const places = {
  goods: ['secondHandProduct', 'second_hand_product', 'product'],
  wish: ['secondHandWanttoBuy', 'second_hand_wantto_buy', 'secondHandWanted', 'wanttoBuy', 'want_to_buy'],
}
const wrappers = ['data', 'detail', 'info', 'card_data', 'cardData', 'payload']
const DEEPEST = 4

/** The innermost record under these names. */
function descend(record: Fields, names: readonly string[], depth = 0): Fields {
  const inner = depth < DEEPEST ? names.map(name => parseRecord(record[name])).find(found => found && found !== record) : undefined
  return inner ? descend(inner, names, depth + 1) : record
}

export function readListingCard(message: Fields): ListingCard {
  const kind: TradeKind = Number(valuesOf(message, 'msn_type')[0]) === 9 ? 'goods' : 'wish'
  const content = parseRecord(message.msn)
  const beside = places[kind].filter(name => name !== 'product').map(name => parseRecord(message[name])).find(Boolean)
  const listing = descend(content ?? beside ?? {}, [...places[kind], ...wrappers])

  const id = firstSet(...valuesOf(listing, 'id', 'pk_id', 'product_id', 'wantto_buy_id', 'want_to_buy_id', 'second_hand_product_id')) ?? (content ? '' : message.msn)
  return {
    kind,
    id: /^\d+$/.test(String(id)) ? String(id) : '',
    ownerUid: firstNonEmptyText(listing.uid, ...valuesOf(listing, 'user_id')),
    ...readFacts(kind, listing),
  }
}

function readFacts(kind: TradeKind, listing: Fields): MarketCardFacts {
  const typeLabel = kind === 'goods' ? '二手商品' : '求购信息'
  const released = firstNonEmptyText(...valuesOf(listing, 'release_time'))
  return {
    typeLabel,
    title: firstNonEmptyText(listing.title, ...valuesOf(listing, 'store_name')) || typeLabel,
    image: firstNonEmptyText(...valuesOf(listing, 'main_img'), listing.image),
    price: firstPresent(listing.price),
    lines: [firstNonEmptyText(listing.desc, listing.description, listing.summary), conditionLine(listing), released && `发布于 ${released}`].filter(Boolean),
  }
}

export const keyOf = ({ kind, id }: Pick<ListingCard, 'kind' | 'id'>) => id && `${kind}:${id}`

/** What a page tells of a listing that it has changed. */
const readNews = ({ price, status }: Partial<TradeListing>): Partial<MarketCardFacts> => ({
  ...price !== undefined && { price },
  ...status !== undefined && { over: isOnShelf({ status }) ? '' : '已下架' },
})

/** The listing itself: a message may say anything beside its number. Its owner sees it also while others don't yet. */
export async function fetchListing({ kind, id }: ListingCard, isOwn: boolean): Promise<MarketCardFacts> {
  const { getOwn, getDetail } = tradeKinds[kind]
  const { data } = await (isOwn ? getOwn : getDetail)(id)
  return { ...readFacts(kind, { ...data }), ...readNews(data) }
}

// What a page has told about a listing holds for its cards, also for those that are out of sight.
onAppEvent('record_changed', ({ kind: record, id, change }) => {
  const kind = (['goods', 'wish'] as const).find(kind => tradeKinds[kind].record === record)
  if (kind) renew(keyOf({ kind, id }), readNews(change as Partial<TradeListing> ?? { status: 2 }))
})
