import { shallowRef } from 'vue'
import { getServerTime } from '@/platform/serverTime'
import type { SupplyQuoteSnapshot } from '@/session/unread'
import { userStorage } from '@/session/userStorage'

/**
 * Unread quotes on inquiries in private chats. The server only sends a snapshot: the number of unread quotes, and the
 * latest one.
 */
interface PrivateQuotes {
  /** Version of the latest snapshot. Each snapshot counts once. */
  version: number
  /** Number of all unread quotes in that snapshot, also of those in groups. */
  unread: number
  /** When it arrived, in seconds. */
  at: number
  /** In seconds. Quotes may have arrived since then that no snapshot contained. */
  missedSince?: number
  /** The quoter's `uid` by the inquiry's `post_id`; empty until it has loaded. */
  quoters: Record<string, string>
}

const storedQuotes = userStorage('private_offers')
/** Increases when the stored quotes change. Views that read it are updated. */
const changeCount = shallowRef(0)

export function getStoredPrivateQuotes(): PrivateQuotes {
  void changeCount.value // so that Vue runs the caller again after a change
  return { version: 0, unread: 0, at: 0, quoters: {}, ...storedQuotes.getRecord<Partial<PrivateQuotes>>() }
}

export function storePrivateQuotes(quotes: PrivateQuotes) {
  storedQuotes.set(quotes)
  changeCount.value += 1
}

/** Whether the latest quote was for an inquiry in a private chat. These inquiries are always legacy cards. */
export const isPrivateQuote = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)

/**
 * Stores the quote, because snapshots only contain the latest one and the list of published cards has no private
 * inquiries.
 */
export function storePrivateQuote(snapshot: SupplyQuoteSnapshot | null) {
  if (!snapshot) return
  const previous = getStoredPrivateQuotes()
  const { version, unreadCount: unread } = snapshot
  if (version < previous.version || (version === previous.version && unread === previous.unread)) return
  const isNewQuote = unread > 0 && version > previous.version
  const hasMissedQuotes = unread - previous.unread > 1
  storePrivateQuotes({
    version,
    unread,
    at: Math.floor(getServerTime() / 1000),
    missedSince: previous.missedSince || (hasMissedQuotes && previous.at) || undefined, // on a new phone, `at` is 0: nothing was missed there
    quoters: isNewQuote && isPrivateQuote(snapshot) ? { ...previous.quoters, [snapshot.postId]: '' } : previous.quoters,
  })
}
