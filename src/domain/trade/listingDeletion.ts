import type { Id } from '@/api/parameters'
import { createDeletion, isRefused } from '@/session/deletion'
import { tradeKinds } from './kinds'
import type { TradeKind } from './kinds'

export const listingDeletion = createDeletion('listing_deletion', {
  remove: ({ kind, id }: { kind: TradeKind, id: Id }) => tradeKinds[kind].remove(id),
  isGone: ({ kind, id }) => isRefused(tradeKinds[kind].getOwn(id)),
})
