import type { UserQuoteRecord, QuoteObstacle, SupplyCardType, SupplyQuoteRecord } from '@/api/supply'
import { findWritableGroup } from '../groups'
import { createRoutes, paged, refuse, reply, toTrimmedText } from '../routes'
import type { Call, JsonObject } from '../routes'
import type { SendContext } from '../sendMessage'
import { cardKinds } from '../world/cardKinds'
import type { QuoteSource } from '../world/notices'
import { personRecord } from '../world/records'
import { getAllEntries, isActive } from '../world/supply'
import type { Entry, Quote } from '../world/supply'
import { findReadableEntry, sendCardUpdate } from './cards'
import type { SupplyContext } from './cards'

export const routes = createRoutes()

/** Adds one to the unread quotes of `uid`, the card's owner, and sends them the new count. */
export function sendQuoteNotice({ world, send }: SendContext, uid: number, source: QuoteSource) {
  const previous = world.quoteNotices.get(uid)
  // The first version is the current time, so that it is higher than one that an app has stored before this server
  // restarted.
  const snapshot = {
    unread_count: (previous?.unread_count ?? 0) + 1,
    version: (previous?.version ?? world.now()) + 1,
    ...source,
  }
  world.quoteNotices.set(uid, snapshot)
  send(uid, { type: 'supply_quote_count', data: snapshot })
}

let lastQuoteId = 1000

function readQuote({ price, quantity, exchange_time, remark }: JsonObject, uid: number, created_at: number): Quote {
  if (!(Number(price) > 0)) refuse('请填写正确的报价金额')
  if (!(Number(quantity) > 0) || !toTrimmedText(exchange_time)) refuse('请完善报价信息')
  return {
    id: ++lastQuoteId,
    uid,
    price: toTrimmedText(price),
    quantity: toTrimmedText(quantity),
    exchange_time: toTrimmedText(exchange_time),
    remark: toTrimmedText(remark).slice(0, 200),
    created_at,
  }
}

interface QuotableCard {
  kind: SupplyCardType
  uid: number
  /** Closed or expired. */
  isOver: boolean
  quotes: Quote[]
}

/** Reasons why a user may not quote. The app has the same list. */
const obstacles: Record<QuoteObstacle, (card: QuotableCard, uid: number) => string | false> = {
  kind: ({ kind }) => !cardKinds[kind].takesQuotes && '仅询价可报价',
  own: (card, uid) => card.uid === uid && '不能给自己报价',
  over: ({ isOver }) => isOver && '该询价已失效',
}

/**
 * Returns the card's quotes with a new one, which replaces the user's previous one. The card itself stays unchanged.
 */
export function withQuote({ world, user }: SupplyContext, card: QuotableCard, body: JsonObject) {
  for (const getObstacle of Object.values(obstacles)) {
    const reason = getObstacle(card, user.uid)
    if (reason) refuse(reason)
  }
  return [...card.quotes.filter(({ uid }) => uid !== user.uid), readQuote(body, user.uid, world.now())]
}

/** Adds the quote to the entry, updates the card and notifies the card's owner. */
export function quoteEntry(context: SupplyContext, entry: Entry, body: JsonObject) {
  entry.quotes = withQuote(
    context,
    { ...entry.card, isOver: !isActive(entry, context.world.now()), quotes: entry.quotes },
    body,
  )
  sendCardUpdate(context, entry)
  const { group_id, entry_id, card } = entry
  sendQuoteNotice(context, card.uid, { source_type: 'v2', group_id, card_id: card.card_id, entry_id })
}

/** Removes the quotes of a deleted account. Closed and expired cards keep theirs. */
export function withdrawQuotes(context: SupplyContext) {
  const { world, user } = context
  for (const entry of getAllEntries(world)) {
    if (!isActive(entry, world.now()) || !entry.quotes.some(({ uid }) => uid === user.uid)) continue
    entry.quotes = entry.quotes.filter(({ uid }) => uid !== user.uid)
    sendCardUpdate(context, entry)
  }
}

routes.post('chat/group/supply/v2/quote/create', call => {
  const entry = findReadableEntry(call, call.body)
  if (entry.card.card_id !== Number(call.body.expected_card_id)) refuse('入口已变更，请刷新后重试')
  findWritableGroup(call, entry) // refuses removed and muted members
  quoteEntry(call, entry, call.body)
  return reply('报价已提交')
})

/** The owner of a card sees all quotes, other users only their own. */
export function pageOfVisibleQuotes({ world, user, query }: Call, { quotes }: { quotes: Quote[] }, ownerId: number) {
  return paged(
    quotes.filter(({ uid }) => ownerId === user.uid || uid === user.uid),
    query,
    ({ uid, ...quote }): SupplyQuoteRecord => ({
      ...quote,
      quote_uid: uid,
      is_mine: uid === user.uid ? 1 : 0,
      user: personRecord(world, user.uid, uid),
    }),
  )
}

routes.get<{ list: SupplyQuoteRecord[]; count: number }>('chat/group/supply/v2/quote/list', call => {
  const entry = findReadableEntry(call, call.query)
  return pageOfVisibleQuotes(call, entry, entry.card.uid)
})

/** A user's quotes on the caller's cards. For the caller's own id, all of their quotes. */
routes.get<{ list: UserQuoteRecord[]; count: number }>(
  'chat/group/supply/quote/user_list',
  ({ world, user, query }) => {
    const matchingQuotes = getAllEntries(world)
      .filter(({ card }) => card.uid === user.uid || user.uid === Number(query.uid))
      .flatMap(({ quotes, content, card: { card_id } }) =>
        quotes
          .filter(({ uid }) => uid === Number(query.uid))
          .map(quote => ({ ...quote, title: content.model, card_id })),
      )
      .sort((one, other) => other.created_at - one.created_at)
    return paged(matchingQuotes, query, ({ id, card_id, title, price, quantity, created_at }) => ({
      id,
      card_id,
      title,
      price,
      quantity,
      created_at,
    }))
  },
)
