import { collectListing, likeListing } from '@/api/trade'
import type { TradeListing } from '@/api/trade'
import { setFavorite } from '@/domain/setFavorite'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { optimisticToggle } from '@/screen/optimisticToggle'

/** Likes the listing, or adds it to the favourites. */
export function useReactions(kind: TradeKind, getListing: () => TradeListing) {
  const { recordType, pkType, collectId } = tradeKinds[kind]
  const updateListing = (changes: Partial<TradeListing>) => announceChange(recordType, getListing().id, changes)

  function like() {
    const { id, is_like } = getListing()
    const typ = is_like ? 0 : 1 // 1: like, 0: unlike
    return optimisticToggle(`like ${recordType} ${id}`, {
      apply: () => updateListing({ is_like: typ }),
      rollback: () => updateListing({ is_like }),
      send: async () => toast((await likeListing({ pk_id: id, pk_type: pkType, typ })).message ?? ''),
    })
  }

  function collect() {
    const { id, is_collect, collections_num } = getListing()
    return optimisticToggle(`collect ${recordType} ${id}`, {
      apply: () =>
        updateListing(
          is_collect
            ? { is_collect: 0, collections_num: collections_num - 1 }
            : { is_collect: 1, collections_num: collections_num + 1 },
        ),
      rollback: () => updateListing({ is_collect, collections_num }),
      // The id is sent twice, also in the kind's own field.
      send: () => setFavorite(!is_collect, () => collectListing({ id, [collectId]: id })),
    })
  }

  return { like, collect }
}
