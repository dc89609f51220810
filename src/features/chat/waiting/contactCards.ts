import { userStorage } from '@/session/userStorage'

/** Times at which a listing's card was sent to its owner, by buyer, seller and listing. */
const sentCards = userStorage('MARKET_CONTACT_CARD_AUTO_SEND_RECORDS_V1')

/** Milliseconds until a listing's card may be sent to the same owner again. */
const DAY = 86_400_000

type Id = string | number | null

const nameOf = (...ids: Id[]) => JSON.stringify(ids.map(id => String(id ?? '').trim()))

const recent = (now: number) => Object.fromEntries(
  Object.entries(sentCards.getRecord<Record<string, unknown>>() ?? {}).filter(([, at]) => Number(at) > 0 && now - Number(at) < DAY),
)

export const wasIntroduced = (buyer: Id, seller: Id, listing: Id, now = Date.now()) => nameOf(buyer, seller, listing) in recent(now)

export const rememberIntroduced = (buyer: Id, seller: Id, listing: Id, now = Date.now()) =>
  sentCards.set({ ...recent(now), [nameOf(buyer, seller, listing)]: now })
