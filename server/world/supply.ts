import type { SupplyCardPayload, SupplyCardType } from '@/api/supply'
import type { World } from '.'
import { cardKinds, ofEachKind } from './cardKinds'
import type { Message } from './chats'
import { publicRecord } from './people'
import { seedElsewhere } from './seed/hall'
import { olderPosts, seedSupply } from './seed/supply'
import { state } from './state'
import { onDay } from './time'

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

const OLDER_GROUP = 8

/** A card of an earlier version. Its message never changes, and the app loads details by `post_id`. */
export interface Post {
  group_id?: number
  /** The two participants of a private chat. */
  uids?: readonly number[]
  fields: Record<string, unknown>
  quotes: Quote[]
  /** Missing for cards in the seed data. */
  message?: Message
}

export const seedPosts = () => new Map(olderPosts.map(({ post_id, msn_type, uid, category, model, quantity, price }): [number, Post] => {
  const post_type = Object.keys(cardKinds).find(kind => cardKinds[kind as SupplyCardType].message === msn_type + 3)!
  const fields = { post_id, post_type, user_id: uid, market_category_name: category, market_product_name: model, quantity, valid_days: 30, ...price && { price, tax: '含税' } }
  return [post_id, { group_id: OLDER_GROUP, fields, quotes: [] }]
}))

/** Messages of the cards in a group's seed data. */
export function seedCardMessages(group_id: number, now: number) {
  const posts = seedPosts()
  const older = group_id === OLDER_GROUP ? olderPosts : []
  return [
    ...older.map(({ post_id, msn_type, uid, daysAgo }) =>
      ({ uid, msn: JSON.stringify(posts.get(post_id)!.fields), msn_type, send_time: onDay(now, daysAgo, 15, 20) })),
    ...seedSupply(now).entries
      .filter(entry => entry.group_id === group_id)
      .map(entry => ({ uid: entry.uid, msn: cardText(entry), msn_type: cardKinds[entry.card.kind].message, send_time: entry.sent_at })),
  ]
}

export const supply = state('supply', (world) => {
  const { cards, entries } = seedSupply(world.begun)
  const messages = [...new Set(entries.map(({ group_id }) => group_id))].flatMap(id => world.groups.get(id)?.messages ?? [])
  const shown = new Map(messages.filter(({ msn_type }) => Object.values(cardKinds).some(({ message }) => message === Number(msn_type)))
    .map(message => [(JSON.parse(String(message.msn)) as SupplyCardPayload).entry_id, message]))
  return { cards, entries: entries.map((entry): Entry => ({ ...entry, message: shown.get(entry.entry_id)! })) }
})

/** Cards in groups without known users. Only the order hall shows them. */
export const elsewhere = state('hall cards', world => seedElsewhere(world.begun))

export const isActive = ({ isClosed, expires_at }: Pick<Entry, 'isClosed' | 'expires_at'>, now: number) => !isClosed && expires_at > now

/** Prices from 10000 on are in 万. */
export const priceText = (price: string) => Number(price) >= 10_000 ? `${Math.round(Number(price) / 100) / 100}万` : price

function summaryOf(kind: SupplyCardType, content: CardContent, expires_at: string) {
  const { price, tax, services } = content
  const texts = { ...content, price: price && `${priceText(price)} ${tax}`, services: services?.join('、') }
  const rows = Object.entries(cardKinds[kind].tells).map(([field, label]) => ({ label, value: texts[field as keyof CardContent] }))
  return [{ label: '型号', value: content.model }, { label: '描述', value: content.description }, { label: '数量', value: content.quantity }, ...rows, { label: '有效期', value: expires_at }]
    .flatMap(({ label, value }) => value ? [{ label, value }] : [])
}

export function cardPayload(entry: Omit<Entry, 'message'>): SupplyCardPayload {
  const { card, content, expires_at, edited_at } = entry
  const { category, model, quantity, description, price, tax, invoice, delivery, condition, origin, services } = content
  const until = String(expires_at)
  return {
    card_type: card.kind,
    card_id: card.card_id,
    entry_id: entry.entry_id,
    entry_revision: entry.revision,
    entry_status: entry.isClosed ? 'closed' : 'active',
    card_status: 'active',
    sent_at: entry.sent_at,
    expires_at,
    ...edited_at && { edited_at },
    quote_count: entry.quotes.length,
    valid_days: entry.valid_days,
    user_id: card.uid,
    title: cardKinds[card.kind].prefix + model,
    tag: category,
    summary: summaryOf(card.kind, content, until),
    description,
    quantity,
    ...cardKinds[card.kind].isMarket
      ? { market_category_name: category, market_product_name: model, product_status: condition ?? '' }
      : { category_p_name: category, category_name: model },
    ...price !== undefined && { price, tax_type: tax, invoice_type: invoice, source_place: origin, condition_type: condition, service_flags: services },
    ...delivery && { delivery_type: delivery },
  }
}

const cardText = (entry: Omit<Entry, 'message'>) => JSON.stringify(cardPayload(entry))

/** Updates the message, so that the chat history shows the card's current state. */
export const showChange = (entry: Entry) => { entry.message.msn = cardText(entry) }

/** With the publisher, for details. */
export const fullPayload = (world: World, entry: Entry) => ({ ...cardPayload(entry), publisher: publicRecord(world.people.get(entry.card.uid)!) })

export function statsOf(world: World, group_id: number) {
  const today = onDay(world.now(), 0, 0, 0)
  const { purchase, ...others } = ofEachKind(kind => supply.of(world).entries.filter(entry => entry.group_id === group_id && entry.card.kind === kind && entry.sent_at >= today && !entry.isRemoved).length)
  return { ...others, demand: purchase }
}
