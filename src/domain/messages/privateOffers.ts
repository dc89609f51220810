import { shallowRef } from 'vue'
import { personal } from '@/session/personalStore'
import type { SupplyQuoteSnapshot } from '@/session/unread'

interface PrivateOffers {
  /** Version of the latest snapshot with a private quote. Each snapshot counts once. */
  version: number
  /** The sender's `uid` by the inquiry's `post_id`; empty until it has loaded. */
  quoters: Record<string, string>
}

const kept = personal('private_offers')
/** Makes views reactive to the stored data. */
const changes = shallowRef(0)

export function readPrivateOffers(): PrivateOffers {
  void changes.value
  return { version: 0, quoters: {}, ...kept.getRecord<Partial<PrivateOffers>>() }
}

export function writePrivateOffers(offers: PrivateOffers) {
  kept.set(offers)
  changes.value += 1
}

/** Whether the latest quote was for an inquiry in a private chat. */
export const isPrivateOffer = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)

/**
 * Stores the quote, because snapshots only contain the latest one and the list of published cards has no private
 * inquiries.
 */
export function rememberPrivateOffer(snapshot: SupplyQuoteSnapshot | null) {
  const { version, quoters } = readPrivateOffers()
  if (!snapshot?.unreadCount || snapshot.version <= version || !isPrivateOffer(snapshot)) return
  writePrivateOffers({ version: snapshot.version, quoters: { ...quoters, [snapshot.postId]: '' } })
}
