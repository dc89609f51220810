import type { TradeListing } from '@/api/trade'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { isVip } from '../membership/vip'
import { isFeaturedListingOpen } from './listing'

/**
 * Whether the viewer may see who offers a listing. Only featured listings (`is_high_quality`) can be limited to
 * members. The comments, and the buttons to contact the owner, need the same right. Owners have it for their own
 * listings.
 */
export function useFeaturedAccess() {
  const store = useAppStore()
  const config = useRemoteConfig({ index_recommend_product: 1 }) // 1 until the server has sent its value
  /** Whether only members have access to featured listings. */
  const isForMembers = () => config.index_recommend_product !== 0

  return {
    isForMembers,
    canSeeOwner: (listing: Pick<TradeListing, 'is_high_quality' | 'uid'>) =>
      // In spite of its name, for all listings.
      isFeaturedListingOpen(listing, { isForMembers: isForMembers(), isVip: isVip(store.user) }) ||
      (store.isLogin && String(listing.uid) === String(store.uid)),
  }
}
