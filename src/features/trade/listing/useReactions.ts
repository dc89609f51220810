import { collectListing, likeListing } from '@/api/trade'
import type { TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { useTask } from '@/screen/useTask'

/** The heart and the star: they turn under the finger, and back when the server doesn't take it. */
export function useReactions(kind: TradeKind, listing: () => TradeListing) {
  const { record, pkType, collectId } = tradeKinds[kind]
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
    change({ is_collect: is_collect ? 0 : 1 })
    try {
      const { message = '' } = await collectListing({ id, [collectId]: id })
      // The call turns round what the server has, which may be more than this page knows.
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
