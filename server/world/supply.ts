import type { SupplyCardPayload, SupplyCardType } from '@/api/supply'
import type { World } from '.'
import type { Message } from './chats'
import { publicRecord } from './people'
import { seedElsewhere } from './seed/hall'
import { olderPosts, seedSupply } from './seed/supply'
import { state } from './state'
import { onDay } from './time'

/** What somebody asks for or offers. It can stand in several groups. */
export interface Card {
  card_id: number
  kind: SupplyCardType
  uid: number
  /** As it was said last. */
  content: CardContent
}

export interface CardContent {
  category: string
  model: string
  /** With its unit: 2台. */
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
  /** Who has brought it there. */
  uid: number
  content: CardContent
  revision: number
  isClosed: boolean
  valid_days: number
  sent_at: number
  expires_at: number
  edited_at?: number
  quotes: Quote[]
  /** Who has got in touch about it. */
  contacts: Set<number>
  /** The message that shows it. */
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

export const messageTypes: Record<SupplyCardType, number> = { inquiry: 23, purchase: 24, product: 25 }

const OLDER_GROUP = 8

/** A card of earlier versions: it stands in the history as it was sent, and the app asks for more by its number. */
export interface Post {
  group_id?: number
  /** The two people between whom it stands, when it is in no group. */
  uids?: readonly number[]
  fields: Record<string, unknown>
  quotes: Quote[]
}

export const seedPosts = () => new Map(olderPosts.map(({ post_id, msn_type, uid, category, model, quantity, price }): [number, Post] => {
  const post_type = Object.entries(messageTypes).find(([, type]) => type === msn_type + 3)![0]
  const fields = { post_id, post_type, user_id: uid, market_category_name: category, market_product_name: model, quantity, valid_days: 30, ...price && { price, tax: '含税' } }
  return [post_id, { group_id: OLDER_GROUP, fields, quotes: [] }]
}))

/** The messages that bring a group's first cards. */
export function seedCardMessages(group_id: number, now: number) {
  const posts = seedPosts()
  const older = group_id === OLDER_GROUP ? olderPosts : []
  return [
    ...older.map(({ post_id, msn_type, uid, daysAgo }) =>
      ({ uid, msn: JSON.stringify(posts.get(post_id)!.fields), msn_type, send_time: onDay(now, daysAgo, 15, 20) })),
    ...seedSupply(now).entries
      .filter(entry => entry.group_id === group_id)
      .map(entry => ({ uid: entry.uid, msn: cardText(entry), msn_type: messageTypes[entry.card.kind], send_time: entry.sent_at })),
  ]
}

export const supply = state('supply', (world) => {
  const { cards, entries } = seedSupply(world.begun)
  const messages = [...new Set(entries.map(({ group_id }) => group_id))].flatMap(id => world.groups.get(id)?.messages ?? [])
  const shown = new Map(messages.filter(({ msn_type }) => Number(msn_type) >= 23 && Number(msn_type) <= 25)
    .map(message => [(JSON.parse(String(message.msn)) as SupplyCardPayload).entry_id, message]))
  return { cards, entries: entries.map((entry): Entry => ({ ...entry, message: shown.get(entry.entry_id)! })) }
})

/** Cards that stand only in groups of strangers: the order hall shows them. */
export const elsewhere = state('hall cards', world => seedElsewhere(world.begun))

export const isActive = ({ isClosed, expires_at }: Pick<Entry, 'isClosed' | 'expires_at'>, now: number) => !isClosed && expires_at > now

/** From ten thousand on in 万. */
export const priceText = (price: string) => Number(price) >= 10_000 ? `${Math.round(Number(price) / 100) / 100}万` : price

function summaryOf(kind: SupplyCardType, content: CardContent, expires_at: string) {
  const { model, description, quantity, price = '', tax, origin, delivery, condition, invoice, services = [] } = content
  const lines: [string, string | undefined][] = kind === 'inquiry'
    ? [['型号', model], ['描述', description], ['数量', quantity], ['有效期', expires_at]]
    : kind === 'purchase'
      ? [['型号', model], ['描述', description], ['数量', quantity], ['交付方式', delivery], ['有效期', expires_at]]
      : [
          ['型号', model],
          ['描述', description],
          ['数量', quantity],
          ['价格', `${priceText(price)} ${tax}`],
          ['货源地', origin],
          ['产品状态', delivery],
          ['成色', condition],
          ['发票', invoice],
          ['服务', services.join('、')],
          ['有效期', expires_at],
        ]
  return lines.flatMap(([label, value]) => value ? [{ label, value }] : [])
}

const titles = { inquiry: '询价 ', purchase: '求购 ', product: '' }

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
    title: titles[card.kind] + model,
    tag: category,
    summary: summaryOf(card.kind, content, until),
    description,
    quantity,
    ...card.kind === 'inquiry'
      ? { market_category_name: category, market_product_name: model, product_status: condition ?? '' }
      : { category_p_name: category, category_name: model },
    ...price !== undefined && { price, tax_type: tax, invoice_type: invoice, source_place: origin, condition_type: condition, service_flags: services },
    ...delivery && { delivery_type: delivery },
  }
}

const cardText = (entry: Omit<Entry, 'message'>) => JSON.stringify(cardPayload(entry))

/** Who reads the history later finds the card as it is now. */
export const showChange = (entry: Entry) => { entry.message.msn = cardText(entry) }

/** With its owner, for who looks closer. */
export const fullPayload = (world: World, entry: Entry) => ({ ...cardPayload(entry), publisher: publicRecord(world.people.get(entry.card.uid)!) })

export function statsOf(world: World, group_id: number) {
  const today = onDay(world.now(), 0, 0, 0)
  const count = (kind: SupplyCardType) => supply.of(world).entries.filter(entry => entry.group_id === group_id && entry.card.kind === kind && entry.sent_at >= today).length
  return { inquiry: count('inquiry'), demand: count('purchase'), product: count('product') }
}
