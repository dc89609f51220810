import { getServerTime } from '@/platform/serverTime'
import { userStorage } from '@/session/userStorage'

/** When a listing's card was sent to its owner, in milliseconds, by sender, owner and listing. */
const sentCards = userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1')

/** Milliseconds until a listing's card may be sent to the same owner again. */
const RESEND_DELAY = 86_400_000

type Id = string | number | null

const getRecordKey = (...ids: Id[]) => JSON.stringify(ids.map(id => String(id ?? '').trim()))

function readRecentRecords(now: number) {
  const records = Object.entries(sentCards.getRecord<Record<string, unknown>>() ?? {})
  const isRecent = (sentAt: number) => sentAt > 0 && now - sentAt < RESEND_DELAY
  return Object.fromEntries(records.filter(([, sentAt]) => isRecent(Number(sentAt))))
}

export const wasListingCardSent = (sender: Id, owner: Id, listing: Id, now = getServerTime()) =>
  getRecordKey(sender, owner, listing) in readRecentRecords(now)

export const rememberListingCardSent = (sender: Id, owner: Id, listing: Id, now = getServerTime()) =>
  sentCards.set({ ...readRecentRecords(now), [getRecordKey(sender, owner, listing)]: now })
