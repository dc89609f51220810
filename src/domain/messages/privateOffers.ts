import { shallowRef } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import type { SupplyQuoteSnapshot } from '@/session/unread'
import { userStorage } from '@/session/userStorage'

interface PrivateOffers {
  /** Version of the latest snapshot. Each snapshot counts once. */
  version: number
  /** Number of unread quotes in that snapshot. */
  unread: number
  /** When it arrived, in seconds. */
  at: number
  /** In seconds. Quotes may have arrived since then that no snapshot contained. */
  missedSince?: number
  /** The sender's `uid` by the inquiry's `post_id`; empty until it has loaded. */
  quoters: Record<string, string>
}

const stored = userStorage('private_offers')
/** Makes views reactive to the stored data. */
const changes = shallowRef(0)

export function readPrivateOffers(): PrivateOffers {
  void changes.value
  return { version: 0, unread: 0, at: 0, quoters: {}, ...stored.getRecord<Partial<PrivateOffers>>() }
}

export function writePrivateOffers(offers: PrivateOffers) {
  stored.set(offers)
  changes.value += 1
}

/** Whether the latest quote was for an inquiry in a private chat. */
export const isPrivateOffer = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)

/**
 * Stores the quote, because snapshots only contain the latest one and the list of published cards has no private
 * inquiries.
 */
export function rememberPrivateOffer(snapshot: SupplyQuoteSnapshot | null) {
  if (!snapshot) return
  const known = readPrivateOffers()
  const { version, unreadCount: unread } = snapshot
  if (version < known.version || (version === known.version && unread === known.unread)) return
  const isNew = unread > 0 && version > known.version
  writePrivateOffers({
    version,
    unread,
    at: Math.floor(getServerTime() / 1000),
    missedSince: unread - known.unread > 1 ? known.missedSince ?? known.at : known.missedSince,
    quoters: isNew && isPrivateOffer(snapshot) ? { ...known.quoters, [snapshot.postId]: '' } : known.quoters,
  })
}
