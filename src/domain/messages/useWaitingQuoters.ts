import { computed, watch } from 'vue'
import { getGroupSupplyQuoteList } from '@/api/supply'
import { usePage } from '@/platform/pages'
import { readPrivateOffers, writePrivateOffers } from './privateOffers'

/** Loads the sender of a quote, because snapshots don't include it. */
async function findQuoter(post_id: string) {
  try {
    const { data } = await getGroupSupplyQuoteList({ post_id, page: 1, limit: 1 })
    const { version, quoters } = readPrivateOffers()
    if (post_id in quoters) writePrivateOffers({ version, quoters: { ...quoters, [post_id]: String(data.list[0]?.quote_uid ?? '') } })
  } catch (error) {
    console.info('[messages] who has quoted is asked again later', error)
  }
}

/** `uid`s of users whose private quotes haven't been read yet. */
export function useWaitingQuoters() {
  const { visible } = usePage()
  const unknown = computed(() => Object.entries(readPrivateOffers().quoters).flatMap(([postId, quoter]) => quoter ? [] : postId).join())
  watch([unknown, visible], ([ids, isVisible]) => { if (ids && isVisible) ids.split(',').forEach(findQuoter) }, { immediate: true })
  return computed(() => new Set(Object.values(readPrivateOffers().quoters).filter(Boolean)))
}

/** Without a `uid`, removes all of them. */
export function forgetPrivateOffers(uid?: string) {
  const { version, quoters } = readPrivateOffers()
  writePrivateOffers({ version, quoters: Object.fromEntries(Object.entries(quoters).filter(([, quoter]) => uid !== undefined && quoter !== uid)) })
}
