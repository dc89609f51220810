import { shallowRef } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import { personal } from '@/session/personalStore'
import type { SupplyQuoteSnapshot } from '@/session/unread'

interface PrivateOffers {
  /** Of the last snapshot. Each counts once. */
  version: number
  /** Quotes that it counted. */
  unread: number
  /** When it came, in seconds. */
  at: number
  /** In seconds. Since then quotes have come that no snapshot has named. */
  missedSince?: number
  /** The `uid` of who has quoted, by the inquiry's `post_id`. Empty until the server has told it. */
  quoters: Record<string, string>
}

const kept = personal('private_offers')
/** Rises with every change, so that views follow. */
const changes = shallowRef(0)

export function readPrivateOffers(): PrivateOffers {
  void changes.value
  return { version: 0, unread: 0, at: 0, quoters: {}, ...kept.getRecord<Partial<PrivateOffers>>() }
}

export function writePrivateOffers(offers: PrivateOffers) {
  kept.set(offers)
  changes.value += 1
}

/** Whether the last quote was for an inquiry between two people. */
export const isPrivateOffer = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)

/** A snapshot names only the last quote, and the list of published cards has no private inquiries: this one would be lost with the next. */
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
