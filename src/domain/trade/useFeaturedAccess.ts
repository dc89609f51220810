import type { TradeListing } from '@/api/trade'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { isVip } from '../membership/vip'
import { isFeaturedListingOpen } from './listing'

/** Whether the viewer may see who offers a featured listing. Owners always have access to their own. */
export function useFeaturedAccess() {
  const store = useAppStore()
  const switches = useRemoteConfig({ index_recommend_product: 1 })
  const isForMembers = () => switches.index_recommend_product !== 0

  return {
    isForMembers,
    hasAccess: (listing: Pick<TradeListing, 'is_high_quality' | 'uid'>) =>
      isFeaturedListingOpen(listing, { isForMembers: isForMembers(), isVip: isVip(store.user) })
      || (store.isLogin && String(listing.uid) === String(store.uid)),
  }
}
