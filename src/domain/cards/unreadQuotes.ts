import { shallowRef } from 'vue'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { getServerTime } from '@/platform/serverTime'
import { useAppStore } from '@/session/store'
import type { SupplyQuoteSnapshot } from '@/session/unread'
import { userStorage } from '@/session/userStorage'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has seen all unread quotes, and the server doesn't know it yet. */
    all_quotes_seen: void
  }
}

/** One of the user's own inquiries with unread quotes. */
export interface UnreadInquiry extends Pick<SupplyQuoteSnapshot, 'sourceType' | 'postId' | 'cardId' | 'entryId' | 'groupId'> {
  /** Number of unread quotes. */
  count: number
  /** Only for an inquiry in a private chat: the `uid` of the other user, who has quoted. Empty until it has loaded. */
  quoter?: string
}

/** Unread quotes whose inquiry isn't known, because they arrived while the app was closed. */
interface MissedQuotes {
  count: number
  /** In seconds: they are newer than this. */
  since: number
  /** The private chats have been searched for them: `useUnreadQuoters`. */
  isSearched: boolean
  /** By inquiry: when the user has last seen its quotes, in seconds. */
  seenAt: Record<string, number>
}

/**
 * The server only sends a snapshot: the number of unread quotes, and the inquiry with the latest one. It can mark all quotes as read,
 * but not a single one. So the phone remembers which inquiries have unread quotes, and tells the server when the user has seen all.
 * The badges show the phone's own count. Opening 发布管理 and the chats with a [新报价] always brings it to 0.
 */
interface UnreadQuotes {
  /** Version of the latest snapshot. Each snapshot counts once. */
  version: number
  /** Number of unread quotes in that snapshot. */
  unread: number
  /** When it arrived, in seconds. 0 on a new phone. */
  at: number
  /** The one with the latest quote is the last. */
  inquiries: Record<string, UnreadInquiry>
  missed?: MissedQuotes
  /** This phone has told the server that the user has seen all quotes. Those in `inquiries` have arrived since. */
  isReported?: boolean
}

const noQuotes: UnreadQuotes = { version: 0, unread: 0, at: 0, inquiries: {} }
const storedQuotes = userStorage('unread_quotes')
/** Increases when the stored quotes change. Views that read them are updated. */
const changeCount = shallowRef(0)

export function getUnreadQuotes(): UnreadQuotes {
  void changeCount.value // so that Vue runs the caller again after a change
  return { ...noQuotes, ...storedQuotes.getRecord<Partial<UnreadQuotes>>() }
}

const getSeconds = () => Math.floor(getServerTime() / 1000)

const countQuotes = ({ inquiries, missed }: UnreadQuotes) => Object.values(inquiries).reduce((sum, { count }) => sum + count, missed?.count ?? 0)

/** The badges count what the user hasn't seen on this phone. */
function updateBadge() {
  const store = useAppStore()
  if (store.supplyQuoteSnapshot) store.UPDATE_UNREAD_COUNT({ supply_quote_count: countQuotes(getUnreadQuotes()) })
}

function storeUnreadQuotes({ missed, ...quotes }: UnreadQuotes) {
  storedQuotes.set(missed && (missed.count || !missed.isSearched) ? { ...quotes, missed } : quotes)
  changeCount.value += 1
  updateBadge()
}

/** Tells the server if the user has seen all quotes. Call it again after a failure. */
export function reportSeenQuotes() {
  const quotes = getUnreadQuotes()
  if (!quotes.unread || countQuotes(quotes) || quotes.missed) return
  storedQuotes.set({ ...quotes, isReported: true })
  emitAppEvent('all_quotes_seen')
}

/** Passes the server's snapshot to the store, and remembers which inquiry has the new quote. */
export function receiveQuoteSnapshot(payload: unknown) {
  const store = useAppStore()
  store.UPDATE_SUPPLY_QUOTE_SNAPSHOT(payload)
  if (!store.supplyQuoteSnapshot) return
  const quotes = getUnreadQuotes()
  const { version, unreadCount } = store.supplyQuoteSnapshot
  const isNew = !quotes.at || version !== quotes.version || unreadCount !== quotes.unread
  if (isNew) storeUnreadQuotes(addSnapshot(quotes, store.supplyQuoteSnapshot))
  else updateBadge()
}

function addSnapshot(previous: UnreadQuotes, { unreadCount: unread, version, ...source }: SupplyQuoteSnapshot): UnreadQuotes {
  const now = getSeconds()
  const latest = { version, unread, at: now }
  // A quote that has arrived since this phone told the server is now marked as read as well, but the user hasn't seen it.
  if (!unread) return { ...latest, inquiries: previous.isReported ? previous.inquiries : {} }

  const wasReadElsewhere = unread <= previous.unread // on the user's other phone: all these quotes have arrived since
  const { unread: previousUnread, inquiries, missed, isReported } = wasReadElsewhere ? noQuotes : previous
  const { sourceType, postId, cardId, entryId, groupId } = source
  const isLegacy = sourceType === 'legacy'
  const isKnown = Boolean(isLegacy ? postId : entryId)
  const key = getInquiryKey({ isLegacy, cardId: postId, entryId })
  const { [key]: knownInquiry, ...otherInquiries } = inquiries
  const { count = 0, quoter = isLegacy && !groupId ? '' : undefined } = knownInquiry ?? {}
  const missedCount = unread - previousUnread - (isKnown ? 1 : 0)
  return {
    ...latest,
    isReported,
    inquiries: isKnown ? { ...otherInquiries, [key]: { sourceType, postId, cardId, entryId, groupId, quoter, count: count + 1 } } : otherInquiries,
    missed: missedCount
      ? { since: previous.at || now, seenAt: {}, ...missed, count: (missed?.count ?? 0) + missedCount, isSearched: !previous.at } // on a new phone, nothing was missed since the last visit
      : missed,
  }
}

/** The inquiry with the latest unread quote. Undefined if it isn't known. */
export const findLatestUnreadInquiry = () => Object.values(getUnreadQuotes().inquiries).at(-1)

/** An inquiry in a group has an entry. The `cardId` of a legacy one is its `post_id`. */
type InquiryIds = Record<'cardId' | 'entryId', Id> & { isLegacy: boolean }

export const getInquiryKey = ({ isLegacy, cardId, entryId }: InquiryIds) => isLegacy ? `post ${cardId}` : `entry ${entryId}`

export const countUnreadQuotesOf = (inquiry: InquiryIds) => getUnreadQuotes().inquiries[getInquiryKey(inquiry)]?.count ?? 0

/** Removes the inquiries with these keys, and so many of the missed quotes. */
function removeSeen(keys: readonly string[], missedCount: number) {
  const { missed, inquiries, ...quotes } = getUnreadQuotes()
  if (!missed && !keys.some(key => key in inquiries)) return
  const seenTimes = Object.fromEntries(keys.map(key => [key, getSeconds()]))
  storeUnreadQuotes({
    ...quotes,
    inquiries: Object.fromEntries(Object.entries(inquiries).filter(([key]) => !keys.includes(key))),
    missed: missed && { ...missed, count: Math.max(0, missed.count - missedCount), seenAt: { ...missed.seenAt, ...seenTimes } },
  })
  reportSeenQuotes()
}

/** The user has seen the quotes on one of their own inquiries. `times`: when they were sent, in seconds. */
export function markQuotesSeen(inquiry: InquiryIds, times: readonly number[]) {
  const key = getInquiryKey(inquiry)
  const { missed, inquiries } = getUnreadQuotes()
  const newCount = missed ? times.filter(time => time > Math.max(missed.since, missed.seenAt[key] ?? 0)).length : 0
  removeSeen([key], Math.max(0, newCount - (inquiries[key]?.count ?? 0)))
}

/** The user has seen the quotes on all inquiries that match. `withMissed`: also those whose inquiry isn't known. */
export function markMatchingQuotesSeen(matches: (inquiry: UnreadInquiry) => boolean, { withMissed = false } = {}) {
  const { inquiries } = getUnreadQuotes()
  removeSeen(Object.keys(inquiries).filter(key => matches(inquiries[key]!)), withMissed ? Infinity : 0)
}

/** Adds the sender of a private quote, when it has loaded. */
export function setQuoter(postId: string, quoter: string) {
  const quotes = getUnreadQuotes()
  const key = getInquiryKey({ isLegacy: true, cardId: postId, entryId: '' })
  const inquiry = quotes.inquiries[key] // missing if the user has seen the quote meanwhile
  if (inquiry && quoter) storeUnreadQuotes({ ...quotes, inquiries: { ...quotes.inquiries, [key]: { ...inquiry, quoter } } })
}

/** Of the latest quotes in the private chats, adds those that were missed. `time` is in seconds. */
export function addMissedPrivateQuotes(quotesInChats: readonly { postId: string, quoter: string, time: number }[]) {
  const quotes = getUnreadQuotes()
  const { missed, inquiries } = quotes
  if (!missed) return
  const found = quotesInChats
    .map(quote => ({ ...quote, key: getInquiryKey({ isLegacy: true, cardId: quote.postId, entryId: '' }) }))
    .filter(({ key, time }) => !inquiries[key] && time > Math.max(missed.since, missed.seenAt[key] ?? 0))
    .map(({ key, postId, quoter }): [string, UnreadInquiry] => [key, { sourceType: 'legacy', postId, cardId: '', entryId: '', groupId: '', count: 1, quoter }])
  storeUnreadQuotes({
    ...quotes,
    inquiries: { ...Object.fromEntries(found), ...inquiries }, // the snapshot has the latest quote
    missed: { ...missed, count: Math.max(0, missed.count - found.length), isSearched: true },
  })
  reportSeenQuotes()
}
