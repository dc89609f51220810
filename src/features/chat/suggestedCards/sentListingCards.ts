import { userStorage } from '@/session/userStorage'

/** When a listing's card was sent to its owner, in milliseconds, by buyer, seller and listing. */
const sentCards = userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1')

/** Milliseconds until a listing's card may be sent to the same owner again. */
const DAY = 86_400_000

type Id = string | number | null

const getRecordKey = (...ids: Id[]) => JSON.stringify(ids.map(id => String(id ?? '').trim()))

const readRecentRecords = (now: number) => Object.fromEntries(
  Object.entries(sentCards.getRecord<Record<string, unknown>>() ?? {}).filter(([, sentAt]) => Number(sentAt) > 0 && now - Number(sentAt) < DAY),
)

export const wasListingCardSent = (buyer: Id, seller: Id, listing: Id, now = Date.now()) => getRecordKey(buyer, seller, listing) in readRecentRecords(now)

export const rememberListingCardSent = (buyer: Id, seller: Id, listing: Id, now = Date.now()) =>
  sentCards.set({ ...readRecentRecords(now), [getRecordKey(buyer, seller, listing)]: now })
