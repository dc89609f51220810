import { followStore, unfollowStore } from '@/api/stores'
import type { StoreDetail } from '@/api/stores'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { useTask } from '@/screen/useTask'

declare module '@/screen/changes' {
  interface ChangingRecords { store: StoreDetail }
}

/** Follows a shop, or no longer; every page that shows it hears of it. */
export const useFollow = () => useTask(async ({ mer_id, care }: StoreDetail) => {
  const { message } = await (care ? unfollowStore : followStore)(mer_id)
  announceChange('store', mer_id, { care: !care })
  toast(message ?? '')
})
