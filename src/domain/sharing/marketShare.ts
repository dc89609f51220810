import type { Id } from '@/api/parameters'
import type { TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { buildUrl } from '@/platform/pages/address'
import { userStorage } from '@/session/userStorage'

/**
 * A listing that is passed to a chat page. It is stored on the phone and not in the page's query, which anyone can
 * write.
 */
export interface MarketShareChatSnapshot {
  /** Id of the owner, who is the other side of the chat. */
  uuid?: Id
  title?: string
  main_img?: string
  price?: number | string
  /** 1 for goods on offer, 2 for a wish. */
  type?: number | string
  /** Id of the listing. */
  spId?: Id
  desc?: string
  quality?: number | string
  situation?: number | string
  release_time?: string
}

/** The fields of a listing that its card in a chat shows. */
export const toSnapshot = (
  kind: TradeKind,
  { uid, id, title, main_img, price, desc, quality, situation, release_time }: TradeListing,
): MarketShareChatSnapshot => ({
  uuid: uid,
  spId: id,
  type: tradeKinds[kind].cardType,
  title,
  main_img,
  price,
  desc: desc.slice(0, 80),
  quality,
  situation,
  release_time,
})

const snapshotFields = [
  'uuid',
  'title',
  'main_img',
  'price',
  'type',
  'spId',
  'desc',
  'quality',
  'situation',
  'release_time',
] as const

export const MARKET_SHARE_CHAT_SNAPSHOT_KEY = 'MARKET_SHARE_CHAT_SNAPSHOT'
const storedSnapshot = userStorage(MARKET_SHARE_CHAT_SNAPSHOT_KEY)

/** Callers may pass a listing with further fields, which aren't stored. */
const storeSnapshot = (listing: MarketShareChatSnapshot) =>
  storedSnapshot.set(Object.fromEntries(snapshotFields.map(field => [field, listing[field]])))

/** Stores the listing for a chat with its owner, and returns the chat's address. */
export function buildMarketContactChatUrl(listing: MarketShareChatSnapshot = {}) {
  const uuid = String(listing.uuid ?? '').trim()
  if (!uuid) throw new Error('market contact uuid is unavailable')
  storeSnapshot(listing)
  // `uid` is part of the public interface, although the page only reads `uuid`.
  return buildUrl('/pages/chat/customer_list/chat', { uid: uuid, uuid, marketShare: 1 })
}

/**
 * Stores the listing for the page where the user chooses a chat, and returns that page's address. Part of the public
 * interface: nothing in this app calls it.
 */
export function buildMarketShareChatUrl(listing: MarketShareChatSnapshot = {}) {
  storeSnapshot(listing)
  return buildUrl('/pages/share/sharechat', { marketShare: 1 })
}

/**
 * Returns the stored listing and removes it. Returns undefined if the page's query names another user than the
 * listing's owner, because a listing from an earlier visit must not be sent to the wrong user.
 */
export function consumeMarketShareChatSnapshot({ marketShare, uuid }: { marketShare?: string; uuid?: string }) {
  if (marketShare !== '1') return undefined
  const snapshot = storedSnapshot.getRecord<MarketShareChatSnapshot>()
  storedSnapshot.remove()
  return uuid && String(snapshot?.uuid ?? '').trim() !== uuid ? undefined : snapshot
}
