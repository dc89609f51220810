/*
 * Defines how listings are deleted and recognized as gone; `kind` goes with the id because goods
 * and wishes can share ids.
 */
import type { Id } from '@/api/parameters'
import { createDeletion, isRefused } from '@/session/deletion'
import { tradeKinds } from './tradeKinds'
import type { TradeKind } from './tradeKinds'

export const listingDeletion = createDeletion('listing_deletion', {
  remove: ({ kind, id }: { kind: TradeKind; id: Id }) => tradeKinds[kind].remove(id),
  // The server refuses to show a deleted listing.
  isGone: ({ kind, id }) => isRefused(tradeKinds[kind].getOwnDetail(id)),
})
