import type { World } from '.'
import type { SupplyCardPayload, SupplyCardType } from '@/api/supply'
import { cardKinds, mapCardKinds } from './cardKinds'
import type { Message } from './chats'
import { publicRecord } from './people'
import { seedHallOnlyEntries } from './seed/hall'
import { legacyCardSeeds, seedSupply } from './seed/supply'
import { getMidnight, getTimeDaysAgo } from './time'
import { worldState } from './worldState'

/** An inquiry, purchase or product card. It may have entries in several groups. */
export interface Card {
  card_id: number
  kind: SupplyCardType
  uid: number
  /** The latest content. */
  content: CardContent
}

export interface CardContent {
  category: string
  model: string
  /** Includes the unit, such as 2台. */
  quantity: string
  description: string
  condition?: string
  delivery?: string
  price?: string
  tax?: string
  invoice?: string
  origin?: string
  services?: string[]
}

/** A card in one group. */
export interface Entry {
  entry_id: number
  card: Card
  group_id: number
  /** The user who published or forwarded it. */
  uid: number
  /** What this group sees. Editing the card in another group doesn't change it. */
  content: CardContent
  revision: number
  isClosed: boolean
  /** Its message was withdrawn or deleted. */
  isRemoved?: boolean
  valid_days: number
  sent_at: number
  expires_at: number
  edited_at?: number
  quotes: Quote[]
  /** Users who contacted the owner. */
  contacts: Set<number>
  /** The message that shows the card. */
  message: Message
}

export interface Quote {
  id: number
  uid: number
  price: string
  quantity: string
  exchange_time: string
  remark: string
  created_at: number
}

/** The group whose seed data contains cards of an earlier version. */
const LEGACY_CARDS_GROUP_ID = 8

/** A card of an earlier version. Its message never changes, and the app loads details by `post_id`. */
export interface LegacyCard {
  group_id?: number
  /** The two participants of a private chat. Inquiries there still have this form. */
  uids?: readonly number[]
  fields: Record<string, unknown>
  quotes: Quote[]
  /** Missing for cards in the seed data. */
  message?: Message
}

export const seedLegacyCards = () =>
  new Map(
    legacyCardSeeds.map(({ post_id, msn_type, uid, category, model, quantity, price }): [number, LegacyCard] => {
      // Message types 20 to 22 became 23 to 25.
      const post_type = Object.keys(cardKinds).find(
        kind => cardKinds[kind as SupplyCardType].messageType === msn_type + 3,
      )!
      const fields = {
        post_id,
        post_type,
        user_id: uid,
        market_category_name: category,
        market_product_name: model,
        quantity,
        valid_days: 30,
        ...(price && { price, tax: '含税' }),
      }
      return [post_id, { group_id: LEGACY_CARDS_GROUP_ID, fields, quotes: [] }]
    }),
  )

/** Messages of the cards in a group's seed data. */
export function seedCardMessages(group_id: number, now: number) {
  const legacyCards = seedLegacyCards()
  const legacySeeds = group_id === LEGACY_CARDS_GROUP_ID ? legacyCardSeeds : []
  return [
    ...legacySeeds.map(({ post_id, msn_type, uid, daysAgo }) => ({
      uid,
      msn: JSON.stringify(legacyCards.get(post_id)!.fields),
      msn_type,
      send_time: getTimeDaysAgo(now, daysAgo, 15, 20),
    })),
    ...seedSupply(now)
      .entries.filter(entry => entry.group_id === group_id)
      .map(entry => ({
        uid: entry.uid,
        msn: toMessageText(entry),
        msn_type: cardKinds[entry.card.kind].messageType,
        send_time: entry.sent_at,
      })),
  ]
}

/** All cards and their entries, each with its message. */
export const supply = worldState('supply', world => {
  const { cards, entries } = seedSupply(world.startedAt)
  const groupIds = [...new Set(entries.map(({ group_id }) => group_id))]
  const cardMessages = groupIds
    .flatMap(id => world.groups.get(id)?.messages ?? [])
    .filter(({ msn_type }) => Object.values(cardKinds).some(({ messageType }) => messageType === Number(msn_type)))
  const messageByEntryId = new Map(
    cardMessages.map(message => [(JSON.parse(String(message.msn)) as SupplyCardPayload).entry_id, message]),
  )
  return {
    cards,
    entries: entries.map((entry): Entry => ({ ...entry, message: messageByEntryId.get(entry.entry_id)! })),
  }
})

/** Cards from groups that this server doesn't have. Only the order hall shows them. */
export const hallOnlyEntries = worldState('hall cards', world => seedHallOnlyEntries(world.startedAt))

/** The entries of all groups, including `hallOnlyEntries`. */
export const getAllEntries = (world: World) => [...supply.of(world).entries, ...hallOnlyEntries.of(world)]

export const isActive = ({ isClosed, expires_at }: Pick<Entry, 'isClosed' | 'expires_at'>, now: number) =>
  !isClosed && expires_at > now

/** Prices from 10000 on are in 万. */
export const formatPrice = (price: string) =>
  Number(price) >= 10_000 ? `${Math.round(Number(price) / 100) / 100}万` : price

/** The rows of the card. Leaves out empty ones. */
function createSummary(kind: SupplyCardType, content: CardContent, expires_at: string) {
  const { price, tax, services } = content
  const texts = { ...content, price: price && `${formatPrice(price)} ${tax}`, services: services?.join('、') }
  const rows = [
    { label: '型号', value: content.model },
    { label: '描述', value: content.description },
    { label: '数量', value: content.quantity },
    ...Object.entries(cardKinds[kind].fieldLabels).map(([field, label]) => ({
      label,
      value: texts[field as keyof CardContent],
    })),
    { label: '有效期', value: expires_at }, // in seconds; the app formats it
  ]
  return rows.flatMap(({ label, value }) => (value ? [{ label, value }] : []))
}

export function cardPayload(entry: Omit<Entry, 'message'>): SupplyCardPayload {
  const { card, content, expires_at, edited_at } = entry
  const { category, model, quantity, description, price, tax, invoice, delivery, condition, origin, services } = content
  return {
    card_type: card.kind,
    card_id: card.card_id,
    entry_id: entry.entry_id,
    entry_revision: entry.revision,
    entry_status: entry.isClosed ? 'closed' : 'active',
    card_status: 'active',
    sent_at: entry.sent_at,
    expires_at,
    ...(edited_at && { edited_at }),
    quote_count: entry.quotes.length,
    valid_days: entry.valid_days,
    user_id: card.uid,
    title: cardKinds[card.kind].prefix + model,
    tag: category,
    summary: createSummary(card.kind, content, String(expires_at)),
    description,
    quantity,
    ...(cardKinds[card.kind].usesMarketProducts
      ? { market_category_name: category, market_product_name: model, product_status: condition ?? '' }
      : { category_p_name: category, category_name: model }),
    // Only product cards have a price.
    ...(price !== undefined && {
      price,
      tax_type: tax,
      invoice_type: invoice,
      source_place: origin,
      condition_type: condition,
      service_flags: services,
    }),
    ...(delivery && { delivery_type: delivery }),
  }
}

const toMessageText = (entry: Omit<Entry, 'message'>) => JSON.stringify(cardPayload(entry))

/** Updates the message, so that the chat history shows the card's current state. */
export const updateCardMessage = (entry: Entry) => {
  entry.message.msn = toMessageText(entry)
}

/** The card as its details show it. */
export const cardPayloadWithPublisher = (world: World, entry: Entry) => ({
  ...cardPayload(entry),
  publisher: publicRecord(world.people.get(entry.card.uid)!),
})

/** Cards that were published in a group today, by kind. The server calls purchases `demand` here. */
export function countTodaysCards(world: World, group_id: number) {
  const midnight = getMidnight(world.now())
  const entries = supply
    .of(world)
    .entries.filter(entry => entry.group_id === group_id && entry.sent_at >= midnight && !entry.isRemoved)
  const { purchase, ...others } = mapCardKinds(kind => entries.filter(({ card }) => card.kind === kind).length)
  return { ...others, demand: purchase }
}
