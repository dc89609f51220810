import { followStore, unfollowStore } from '@/api/stores'
import type { StoreDetail } from '@/api/stores'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { optimisticToggle } from '@/screen/optimisticToggle'

declare module '@/screen/changes' {
  interface ChangingRecords {
    store: StoreDetail
  }
}

/** Follows or unfollows a shop, on every page that shows it. `care` tells whether the user follows it now. */
export const toggleShopFollow = ({ mer_id, care }: Pick<StoreDetail, 'mer_id' | 'care'>) =>
  optimisticToggle(`store ${mer_id}`, {
    apply: () => announceChange('store', mer_id, { care: !care }),
    rollback: () => announceChange('store', mer_id, { care }),
    send: async () =>
      toast((await (care ? unfollowStore : followStore)(mer_id)).message || (care ? '已取消关注' : '关注成功')),
  })
