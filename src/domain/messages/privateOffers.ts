import { shallowRef } from 'vue'
import { personal } from '@/session/personalStore'
import type { SupplyQuoteSnapshot } from '@/session/unread'

interface PrivateOffers {
  /** Of the last snapshot that told of one. Each counts once. */
  version: number
  /** The `uid` of who has quoted, by the inquiry's `post_id`. Empty until the server has told it. */
  quoters: Record<string, string>
}

const kept = personal('private_offers')
/** Rises with every change, so that views follow. */
const changes = shallowRef(0)

export function readPrivateOffers(): PrivateOffers {
  void changes.value
  return { version: 0, quoters: {}, ...kept.getRecord<Partial<PrivateOffers>>() }
}

export function writePrivateOffers(offers: PrivateOffers) {
  kept.set(offers)
  changes.value += 1
}

/** Whether the last quote was for an inquiry between two people. */
export const isPrivateOffer = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)

/** A snapshot names only the last quote, and the list of published cards has no private inquiries: this one would be lost with the next. */
export function rememberPrivateOffer(snapshot: SupplyQuoteSnapshot | null) {
  const { version, quoters } = readPrivateOffers()
  if (!snapshot?.unreadCount || snapshot.version <= version || !isPrivateOffer(snapshot)) return
  writePrivateOffers({ version: snapshot.version, quoters: { ...quoters, [snapshot.postId]: '' } })
}
