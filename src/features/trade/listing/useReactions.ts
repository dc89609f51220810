import { collectListing, likeListing } from '@/api/trade'
import type { Id } from '@/api/parameters'
import type { TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { useTask } from '@/screen/useTask'
import { createOperation } from '@/session/operation'

/** The call turns round what the server has: sent again, it would take back what was done. Answers what was done. */
const collection = createOperation('listing_collection', {
  send: async ({ kind, id }: { kind: TradeKind, id: Id, wanted: 0 | 1 }) => (await collectListing({ id, [tradeKinds[kind].collectId]: id })).message ?? '',
  async find({ kind, id, wanted }) {
    const { is_collect } = (await tradeKinds[kind].getDetail(id)).data
    return is_collect === wanted ? wanted ? '收藏成功' : '取消收藏' : undefined
  },
  about: ({ kind, id }) => `${kind} ${id}`,
})

/** The heart and the star: they turn under the finger, and back when the server doesn't take it. */
export function useReactions(kind: TradeKind, listing: () => TradeListing) {
  const { record, pkType } = tradeKinds[kind]
  const change = (news: Partial<TradeListing>) => announceChange(record, listing().id, news)

  const liking = useTask(async () => {
    const { id, is_like } = listing()
    const typ = is_like ? 0 : 1
    change({ is_like: typ })
    try {
      const { message } = await likeListing({ pk_id: id, pk_type: pkType, typ })
      toast(message ?? '')
    } catch (error) {
      change({ is_like })
      throw error
    }
  })

  const collecting = useTask(async () => {
    const { id, is_collect } = listing()
    const wanted = is_collect ? 0 : 1
    change({ is_collect: wanted })
    try {
      const message = await collection.run({ kind, id, wanted })
      // The server may have known of more than this page.
      const step = { 收藏成功: 1, 取消收藏: -1 }[message] ?? 0
      if (step) change({ is_collect: step > 0 ? 1 : 0, collections_num: listing().collections_num + step })
      toast(message)
    } catch (error) {
      change({ is_collect })
      throw error
    }
  })

  return { liking, collecting }
}
