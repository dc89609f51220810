/*
 * Answers the requests of the order hall: the list and detail of cards, the recording of contacts,
 * and quotes. Each request groups the active entries anew by card. The newest entry of a group
 * supplies the content and dates shown and receives new contacts and quotes, while the statistics
 * cover the whole group. `canContact` decides both whether contact data is shown and whether a
 * contact can be recorded.
 */
import type {
  HallCardRecord,
  HallDetailRecord,
  HallPageRecord,
  HallPublisherRecord,
  HallQuoteRecord,
  HallStatsRecord,
} from '@/api/hall'
import { createRoutes, paged, refuse, reply } from './routes'
import type { ViewerContext } from './routes'
import { quoteEntry } from './supply/quotes'
import type { World } from './world'
import { cardKinds, mapCardKinds } from './world/cardKinds'
import { hasPaidMembership } from './world/membership'
import { companies } from './world/seed/hall'
import { getAllEntries, isActive, formatPrice } from './world/supply'
import type { Card, Entry } from './world/supply'
import { formatTime } from './world/time'
import { worldStateById } from './world/worldState'

/**
 * Handlers under `routes.public` also run for visitors and must cope with an undefined `user`; the
 * others read `user.uid` unchecked.
 */
export const routes = createRoutes()

/** The active entries of one card, newest first. */
type CardEntries = [Entry, ...Entry[]]

/** Users who opened a card, by card id. */
const viewerIdsOf = worldStateById('hall viewers', (): Set<number> => new Set())

/** All active entries by card. The cards are sorted like their entries: newest first. */
function groupEntriesByCard(world: World) {
  // The Map keeps the order of insertion, so sorted entries yield sorted cards. Entries sent at 30
  // (card A), 20 (B) and 10 (A) become [[A30, A10], [B20]]. `filter` has made a new array, so
  // `sort` doesn't reorder the world's own data.
  const entriesByCard = new Map<Card, CardEntries>()
  const entries = getAllEntries(world).filter(entry => isActive(entry, world.now()))
  for (const entry of entries.sort((one, other) => other.sent_at - one.sent_at)) {
    const cardEntries = entriesByCard.get(entry.card)
    if (cardEntries) cardEntries.push(entry)
    else entriesByCard.set(entry.card, [entry])
  }
  return [...entriesByCard.values()]
}

/**
 * Compares numbers because a query carries the id as text. A missing id becomes NaN, which equals
 * nothing, so it is refused like a card without active entries.
 */
const findCardEntries = (world: World, card_id: unknown) =>
  groupEntriesByCard(world).find(([{ card }]) => card.card_id === Number(card_id)) ?? refuse('卡片不存在或已失效')

/**
 * The person is looked up in either case, so a publisher must exist in `world.people` even if
 * company data then replaces the personal fields.
 */
function publisherRecord(world: World, uid: number): HallPublisherRecord & { main_business: string } {
  const { nickname, avatar, tags, user_desc } = world.people.get(uid)!
  const company = companies.get(uid)
  return company
    ? { subject_type: 'enterprise', ...company }
    : {
        subject_type: 'personal',
        name: nickname,
        avatar,
        tags: tags.map(tag => tag.tag_name),
        industry: '',
        location: '',
        main_business: user_desc,
      }
}

function statsRecord(world: World, entries: CardEntries): HallStatsRecord {
  const { card_id } = entries[0].card
  // A user who made contact through several entries counts once, while each quote counts, even
  // several by one user.
  const contacts = new Set(entries.flatMap(entry => [...entry.contacts])).size
  const quotes = entries.flatMap(entry => entry.quotes).length
  // Invented, so that every card has views from the start, and more of them than contacts and quotes.
  const initialViews = 20 + ((card_id * 37) % 90) + contacts * 21 + quotes * 6
  // Card 8001 without contacts and with 8 quotes: 8001 * 37 % 90 = 27, so 20 + 27 + 0 + 48 = 95
  // views, plus one per user who opened it.
  return { response_count: contacts, quote_count: quotes, view_count: initialViews + viewerIdsOf(world, card_id).size }
}

/** Only paying members get the publisher's id and phone number. */
const canContact = ({ world, user }: ViewerContext, uid: number) =>
  user !== undefined && user.uid !== uid && hasPaidMembership(world, user.uid)

/**
 * Shared by list and detail, so both follow one rule: whoever may contact the publisher, and the
 * publisher, get `publisher_uid`; for others the field is absent. The status can be constant
 * because inactive entries never get into a group.
 */
function commonRecord(context: ViewerContext, entries: CardEntries) {
  const { world, user } = context
  const { card, sent_at, expires_at } = entries[0]
  const can_contact = canContact(context, card.uid)
  return {
    card_id: card.card_id,
    card_type: card.kind,
    status: 'active' as const,
    expires_at: formatTime(expires_at),
    latest_published_at: formatTime(sent_at),
    ...((can_contact || user?.uid === card.uid) && { publisher_uid: card.uid }),
    stats: statsRecord(world, entries),
    can_contact,
  }
}

/** The model, and the first two parts of the description. */
const createTitle = ({ content: { model, description } }: Entry) =>
  [model, description.split('，').slice(0, 2).join('，')].filter(Boolean).join(' ')

function cardRecord(context: ViewerContext, entries: CardEntries): HallCardRecord {
  const [entry] = entries
  const { category, model, description, quantity, origin } = entry.content
  const { main_business: _main, ...publisher } = publisherRecord(context.world, entry.card.uid)
  return {
    ...commonRecord(context, entries),
    card: {
      title: createTitle(entry),
      category,
      model,
      description,
      quantity,
      highlights: origin ? [{ label: '供货地区', value: origin }] : [],
    },
    publisher,
    can_view_detail: true,
  }
}

routes.public.get<HallPageRecord>('chat/group/supply/v2/order-hall/list', call => {
  // A blank keyword leaves no words, and `every` on an empty list is true, so all cards are found.
  const keywords = String(call.query.keyword ?? '')
    .toLowerCase()
    .split(/\s+/)
    .filter(Boolean)
  const getText = ({ content: { category, model, description } }: Entry) =>
    `${category} ${model} ${description}`.toLowerCase()
  // Each word must occur somewhere in the newest entry, in any order; older entries of the card
  // aren't searched.
  const foundCards = groupEntriesByCard(call.world).filter(([latestEntry]) =>
    keywords.every(word => getText(latestEntry).includes(word)),
  )
  const filterByKind = (kind: string) => foundCards.filter(([{ card }]) => kind === 'all' || card.kind === kind)
  const { list, count } = paged(filterByKind(call.query.type ?? 'all'), call.query)
  // The counts per kind come from the keyword matches before the filter by type, so choosing a
  // type doesn't change them.
  return {
    list: list.map(entries => cardRecord(call, entries)),
    count,
    category_counts: { all: foundCards.length, ...mapCardKinds(kind => filterByKind(kind).length) },
  }
})

routes.public.get<HallDetailRecord>('chat/group/supply/v2/order-hall/detail', call => {
  const { world, user, query } = call
  const entries = findCardEntries(world, query.card_id)
  const { card, content } = entries[0]
  // Must precede `commonRecord`, whose statistics then include this view. Visitors and the
  // publisher don't count, and the set ignores a second visit.
  if (user && user.uid !== card.uid) viewerIdsOf(world, card.card_id).add(user.uid)
  const commonFields = commonRecord(call, entries)
  // The defaults turn absent fields into empty text. An absent price thus stays '' and doesn't
  // become a lone ¥.
  const { category, model, quantity, description, origin = '', price = '', tax = '', delivery = '' } = content
  return {
    ...commonFields,
    card: {
      title: createTitle(entries[0]),
      description,
      quantity,
      ...(cardKinds[card.kind].usesMarketProducts
        ? { market_category_name: category, market_product_name: model }
        : {
            category_p_name: category,
            category_name: model,
            location: origin,
            price: price && `¥${formatPrice(price)} ${tax}`.trim(),
            delivery_type: delivery,
          }),
    },
    publisher: {
      ...publisherRecord(world, card.uid),
      ...(commonFields.can_contact && { uid: card.uid, phone: world.people.get(card.uid)!.phone }),
    },
  }
})

routes.post<{ response_created: boolean; stats: HallStatsRecord }>(
  'chat/group/supply/v2/order-hall/contact/record',
  call => {
    const { world, user, body } = call
    const entries = findCardEntries(world, body.card_id)
    if (!canContact(call, entries[0].card.uid)) refuse('开通会员可查看联系方式')
    // Determined before the user is added, or it would always be false. All entries are checked,
    // so a contact made through an older one isn't new.
    const response_created = !entries.some(({ contacts }) => contacts.has(user.uid))
    entries[0].contacts.add(user.uid)
    return { response_created, stats: statsRecord(world, entries) }
  },
)

routes.get<{ list: HallQuoteRecord[]; count: number; can_view_price: boolean }>(
  'chat/group/supply/v2/order-hall/quote/list',
  ({ world, user, query }) => {
    const entries = findCardEntries(world, query.card_id)
    // This refusal is why `can_view_price` can be true in each answer below.
    if (entries[0].card.uid !== user.uid && !hasPaidMembership(world, user.uid)) refuse('仅会员可查看其他人的报价')
    const { list, count } = paged(
      entries.flatMap(({ quotes }) => quotes),
      query,
    )
    return {
      can_view_price: true,
      count,
      list: list.map(({ id, uid, price, quantity, exchange_time, remark }) => {
        const { nickname, avatar } = world.people.get(uid)!
        return { id, user: { uid, nickname, avatar }, price, quantity, exchange_time, remark }
      }),
    }
  },
)

routes.post('chat/group/supply/v2/order-hall/quote/create', call => {
  // The request names only a card, but `quoteEntry` needs an entry, so the newest active one is
  // chosen.
  const [latestEntry] = findCardEntries(call.world, call.body.card_id)
  quoteEntry(call, latestEntry, call.body)
  return reply('报价已提交')
})
