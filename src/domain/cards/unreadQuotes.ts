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
  /** Version of the snapshot with the latest one. */
  version: number
  /** Only for an inquiry in a private chat: the `uid` of the other user, who has quoted. Empty until it has loaded. */
  quoter?: string
}

/** Unread quotes whose inquiry isn't known, because they arrived while the app was closed. */
interface MissedQuotes {
  count: number
  /** In seconds: they are newer than this. */
  since: number
  /** The private chats have been searched for them. */
  isSearched: boolean
  /** By inquiry: when the user has last seen its quotes, in seconds. */
  seenAt: Record<string, number>
}

/**
 * The server only sends a snapshot: the number of unread quotes, and the inquiry with the latest one. It can mark all quotes as read,
 * but not a single one. So the phone remembers which inquiries have unread quotes, and tells the server when the user has seen all.
 */
interface UnreadQuotes {
  /** Version of the latest snapshot. Each snapshot counts once. */
  version: number
  /** Number of unread quotes in that snapshot. */
  unread: number
  /** When it arrived, in seconds. 0 on a new phone. */
  at: number
  inquiries: Record<string, UnreadInquiry>
  missed?: MissedQuotes
  /** Version of the snapshot whose quotes the user had all seen when this phone told the server so. */
  reported?: number
}

const storedQuotes = userStorage('unread_quotes')
/** Increases when the stored quotes change. Views that read them are updated. */
const changeCount = shallowRef(0)

export function getUnreadQuotes(): UnreadQuotes {
  void changeCount.value // so that Vue runs the caller again after a change
  return { version: 0, unread: 0, at: 0, inquiries: {}, ...storedQuotes.getRecord<Partial<UnreadQuotes>>() }
}

const getSeconds = () => Math.floor(getServerTime() / 1000)

const countQuotes = ({ inquiries, missed }: UnreadQuotes) => Object.values(inquiries).reduce((sum, { count }) => sum + count, missed?.count ?? 0)

/** The badges count what the user hasn't seen on this phone. */
function updateBadge() {
  const store = useAppStore()
  const supply_quote_count = countQuotes(getUnreadQuotes())
  if (store.supplyQuoteSnapshot && store.unreadCount.supply_quote_count !== supply_quote_count) store.UPDATE_UNREAD_COUNT({ supply_quote_count })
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
  storedQuotes.set({ ...quotes, reported: quotes.version })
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
  if (!unread) {
    // A quote that has arrived since this phone told the server is now marked as read as well, but the user hasn't seen it.
    const unseenInquiries = Object.entries(previous.inquiries).filter(([, inquiry]) => inquiry.version > (previous.reported ?? version))
    return { ...latest, inquiries: Object.fromEntries(unseenInquiries) }
  }
  const wasReadElsewhere = unread <= previous.unread // on the user's other phone: all these quotes have arrived since
  const { inquiries, missed, reported }: Omit<UnreadQuotes, keyof typeof latest> = wasReadElsewhere ? { inquiries: {} } : previous
  const { sourceType, postId, cardId, entryId, groupId } = source
  const isLegacy = sourceType === 'legacy'
  const isKnown = Boolean(isLegacy ? postId : entryId)
  const missedCount = unread - (wasReadElsewhere ? 0 : previous.unread) - (isKnown ? 1 : 0)
  const key = getInquiryKey({ isLegacy, cardId: postId, entryId })
  const { count = 0, quoter = isLegacy && !groupId ? '' : undefined } = inquiries[key] ?? {}
  return {
    ...latest,
    reported,
    inquiries: isKnown ? { ...inquiries, [key]: { sourceType, postId, cardId, entryId, groupId, version, quoter, count: count + 1 } } : inquiries,
    missed: missedCount
      ? { since: previous.at || now, seenAt: {}, ...missed, count: (missed?.count ?? 0) + missedCount, isSearched: !previous.at } // on a new phone, nothing was missed since the last visit
      : missed,
  }
}

/** The inquiry with the latest unread quote. Undefined if it isn't known. */
export const findLatestUnreadInquiry = () =>
  Object.values(getUnreadQuotes().inquiries).reduce<UnreadInquiry | undefined>((latest, inquiry) => latest && latest.version > inquiry.version ? latest : inquiry, undefined)

/** An inquiry in a group has an entry. The `cardId` of a legacy one is its `post_id`. */
type InquiryIds = Record<'cardId' | 'entryId', Id> & { isLegacy: boolean }

export const getInquiryKey = ({ isLegacy, cardId, entryId }: InquiryIds) => isLegacy ? `post ${cardId}` : `entry ${entryId}`

export const countUnreadQuotesOf = (inquiry: InquiryIds) => getUnreadQuotes().inquiries[getInquiryKey(inquiry)]?.count ?? 0

/** The user has seen the quotes on one of their own inquiries. `times`: when they were sent, in seconds. */
export function markQuotesSeen(inquiry: InquiryIds, times: readonly number[]) {
  const key = getInquiryKey(inquiry)
  const { missed, inquiries: { [key]: seenInquiry, ...inquiries }, ...quotes } = getUnreadQuotes()
  if (!seenInquiry && !missed) return
  const seenUntil = missed && Math.max(missed.since, missed.seenAt[key] ?? 0)
  const newCount = seenUntil === undefined ? 0 : times.filter(time => time > seenUntil).length
  const seenMissedCount = Math.max(0, newCount - (seenInquiry?.count ?? 0))
  storeUnreadQuotes({
    ...quotes,
    inquiries,
    missed: missed && { ...missed, count: Math.max(0, missed.count - seenMissedCount), seenAt: { ...missed.seenAt, [key]: getSeconds() } },
  })
  reportSeenQuotes()
}

/** The user has seen the quotes on all inquiries that match. `withMissed`: also those whose inquiry isn't known. */
export function markMatchingQuotesSeen(matches: (inquiry: UnreadInquiry) => boolean, { withMissed = false } = {}) {
  const { missed, inquiries, ...quotes } = getUnreadQuotes()
  const seenKeys = Object.keys(inquiries).filter(key => matches(inquiries[key]!))
  if (!seenKeys.length && !(withMissed && missed?.count)) return
  const seenTimes = Object.fromEntries(seenKeys.map(key => [key, getSeconds()]))
  storeUnreadQuotes({
    ...quotes,
    inquiries: Object.fromEntries(Object.entries(inquiries).filter(([key]) => !seenKeys.includes(key))),
    missed: missed && { ...missed, count: withMissed ? 0 : missed.count, seenAt: { ...missed.seenAt, ...seenTimes } },
  })
  reportSeenQuotes()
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
    .map(({ key, postId, quoter }): [string, UnreadInquiry] => [key, { sourceType: 'legacy', postId, cardId: '', entryId: '', groupId: '', version: 0, count: 1, quoter }])
  storeUnreadQuotes({
    ...quotes,
    inquiries: { ...inquiries, ...Object.fromEntries(found) },
    missed: { ...missed, count: Math.max(0, missed.count - found.length), isSearched: true },
  })
  reportSeenQuotes()
}
