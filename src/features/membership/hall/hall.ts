import type { HallStatsRecord, HallType } from '@/api/hall'
import { readFacts } from '@/domain/cards/facts'
import { findFact } from '@/domain/cards/lines'
import type { CardRow } from '@/domain/cards/lines'
import { cardKinds, kinds, readCardKind, takesQuotes } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { readMoment } from '@/domain/cards/times'
import { firstNonEmptyText, isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { parseCount } from '@/session/unread'
import { formatExactPrice } from '@/ui/formatMoney'
import { formatAgo, readTime } from '@/ui/formatTime'

export const hallTypes: readonly { value: HallType, label: string }[] = [
  { value: 'all', label: '全部' },
  ...cardKinds.toSorted((one, other) => kinds[one].hall.place - kinds[other].hall.place).map(kind => ({ value: kind, label: kinds[kind].hall.name })),
]

export const toHallType = (text?: string): HallType => hallTypes.find(({ value }) => value === text)?.value ?? 'all'

/** A card as the list shows it. */
export interface HallCard {
  id: number
  kind: AnyKind
  title: string
  quantity: string
  /** From where goods may come: 上海、杭州 */
  regions: string[]
  published: string
  /** In ms; 0 where the server names no end. */
  expiresAt: number
  /** Empty where the server doesn't tell who it is. */
  ownerId: string
  mayContact: boolean
  stats: HallStatsRecord
}

declare module '@/screen/changes' {
  interface ChangingRecords { hallCard: HallCard }
}

interface HallDetail extends Pick<HallCard, 'id' | 'kind' | 'title' | 'ownerId' | 'mayContact' | 'stats'> {
  rows: CardRow[]
  /** What is asked for. */
  asked: { category: string, demand: string, quantity: string }
  publisher: Publisher
}

export interface Publisher {
  id: string
  isCompany: boolean
  name: string
  avatar: string
  tags: string[]
  business: string
  location: string
  phone: string
}

const idOf = (value: unknown) => parseCount(value) || 0
const listOf = (value: unknown) => Array.isArray(value) ? value as unknown[] : []

export const readStats = (stats: unknown): HallStatsRecord => {
  const count = (name: keyof HallStatsRecord) => parseCount(isRecord(stats) ? stats[name] : 0) ?? 0
  return { response_count: count('response_count'), quote_count: count('quote_count'), view_count: count('view_count') }
}

function readCommon(record: Fields) {
  const publisher = recordOf(record, 'publisher')
  return {
    id: idOf(record.card_id),
    ownerId: firstNonEmptyText(record.publisher_uid, record.user_id, record.uid, publisher.user_id, publisher.uid),
    mayContact: record.can_contact === true,
    stats: readStats(record.stats),
  }
}

/** 8 for "8 台"; what is counted stands before it. */
const withoutUnit = (quantity: string) => quantity.replace(/\s*[张台个套件块卡片条组批箱颗根]$/, '')

/** The cards of a page; one without a number or a kind can't be shown. */
export function readHallCards(page: unknown): HallCard[] {
  if (!isRecord(page) || !Array.isArray(page.list)) throw new Error('订单大厅列表数据格式异常')
  return page.list.filter(isRecord).flatMap((record) => {
    const common = readCommon(record)
    const kind = readCardKind(record.card_type)
    if (!common.id || !kind) return []
    const { title, category, model, description, quantity, highlights } = recordOf(record, 'card')
    const goods = [category, model].map(text => firstNonEmptyText(text)).filter(Boolean).join(' ')
    const amount = firstNonEmptyText(quantity)
    return [{
      ...common,
      kind,
      title: firstNonEmptyText(title, goods, description) || '公开需求',
      quantity: amount ? withoutUnit(amount) : '--',
      regions: listOf(highlights).filter(isRecord).filter(({ label }) => firstNonEmptyText(label) === '供货地区').map(({ value }) => firstNonEmptyText(value)).filter(Boolean),
      published: firstNonEmptyText(record.latest_published_at),
      expiresAt: readMoment(record.expires_at, { endOfDay: true }),
    }]
  })
}

/** It leaves the hall then, without any word from the server. */
export const isOver = ({ expiresAt }: HallCard, now: number) => expiresAt > 0 && now >= expiresAt

/** 3分钟前发布; some servers have already written it. */
export function publishedAgo(published: string, now: number) {
  if (/(?:刚刚|\d+\s*(?:分钟|小时|天)前)(?:发布)?$/.test(published)) return published.replace(/(?:发布)?$/, '发布')
  const time = readTime(published)
  return time ? `${formatAgo(time, now)}发布` : published
}

export function readHallDetail(record: unknown): HallDetail {
  const common = isRecord(record) ? readCommon(record) : undefined
  if (!isRecord(record) || !common?.id) throw new Error('订单大厅详情数据格式异常')
  const card = recordOf(record, 'card')
  const kind = readCardKind(record.card_type) ?? 'other'
  const { category, model, description, quantity, origin, price, delivery } = readFacts(card, kind)
  const title = firstNonEmptyText(card.title)
  const asked = { category, demand: model || description || title, quantity }
  const rows = takesQuotes(kind)
    ? [{ label: '品类', value: category }, { label: '需求', value: asked.demand }, { label: '数量', value: quantity }]
    : [
        { label: '需求地区', value: origin },
        { label: '预算范围', value: price },
        { label: '期望交货期', value: findFact(card, ['delivery_date', 'exchange_time']) || delivery },
      ]
  return {
    ...common,
    kind,
    title: title || (takesQuotes(kind) ? asked.demand : [category, model].filter(Boolean).join(' ')) || `${kinds[kind].hall.name}详情`,
    rows: rows.filter(({ value }) => value),
    asked,
    publisher: readPublisher(recordOf(record, 'publisher')),
  }
}

const readPublisher = ({ uid, subject_type, name, avatar, tags, main_business, location, phone }: Fields): Publisher => ({
  id: firstNonEmptyText(uid),
  isCompany: subject_type === 'enterprise',
  name: firstNonEmptyText(name),
  avatar: firstNonEmptyText(avatar),
  tags: listOf(tags).slice(0, 6).map(tag => firstNonEmptyText(tag)).filter(Boolean),
  business: firstNonEmptyText(main_business),
  location: firstNonEmptyText(location),
  phone: firstNonEmptyText(phone),
})

/** Somebody's price for an inquiry. */
export interface HallQuote {
  id: number
  userId: string
  name: string
  avatar: string
  /** Without its sign: 2,186,000; empty when it isn't fixed yet. */
  price: string
  quantity: string
  delivery: string
  remark: string
}

export function readHallQuotes(page: unknown): HallQuote[] {
  if (!isRecord(page) || !Array.isArray(page.list)) throw new Error('报价列表数据格式异常')
  return page.list.filter(isRecord).map((record) => {
    const user = recordOf(record, 'user')
    return {
      id: idOf(record.id),
      userId: firstNonEmptyText(user.uid),
      name: firstNonEmptyText(user.nickname) || '报价用户',
      avatar: firstNonEmptyText(user.avatar),
      price: formatExactPrice(record.price),
      quantity: firstNonEmptyText(record.quantity),
      delivery: firstNonEmptyText(record.exchange_time),
      remark: firstNonEmptyText(record.remark),
    }
  }).filter(({ id, userId }) => id && userId)
}

/** The server's way to say that prices are for members. */
export function isForMembers(error: unknown) {
  const outer = isRecord(error) ? error : {}
  const inner = recordOf(outer, 'data')
  return Number(outer.status ?? inner.status) === 400
    && firstNonEmptyText(outer.message, outer.msg, inner.message, inner.msg).includes('仅会员可查看其他人的报价')
}
