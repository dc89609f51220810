import type { HallCardRecord, HallDetailRecord, HallQuoteRecord, HallStatsRecord, HallType } from '@/api/hall'
import { labelOf } from '@/domain/cards/choices'
import { readFacts } from '@/domain/cards/facts'
import { getInquiryRows } from '@/domain/cards/inquiryTerms'
import { cardKinds, kinds, readCardKind, takesQuotes } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import type { CardRow } from '@/domain/cards/summaryRows'
import { readMoment } from '@/domain/cards/times'
import { formatExactPrice } from '@/ui/formatMoney'
import { formatAgo, readTime } from '@/ui/formatTime'

export const hallTypes: readonly { value: HallType; label: string }[] = [
  { value: 'all', label: '全部' },
  ...cardKinds
    .toSorted((one, other) => kinds[one].hall.tabOrder - kinds[other].hall.tabOrder)
    .map(kind => ({ value: kind, label: kinds[kind].hall.name })),
]

export const toHallType = (text?: string): HallType => hallTypes.find(({ value }) => value === text)?.value ?? 'all'

/** A card in the order hall's list. */
export interface HallCard {
  id: number
  kind: AnyKind
  title: string
  quantity: string
  /** Possible origins of the goods, such as 上海. Lists show each with its own label, as the server sends it. */
  regions: string[]
  /** A time, or a finished text such as 3分钟前. */
  published: string
  /** Milliseconds. 0 if the card doesn't expire. */
  expiresAt: number
  /** The publisher's user id. Empty if the server doesn't send it. */
  ownerId: string
  mayContact: boolean
  stats: HallStatsRecord
}

declare module '@/screen/changes' {
  interface ChangingRecords {
    hallCard: HallCard
  }
}

interface HallDetail extends Pick<HallCard, 'id' | 'kind' | 'title' | 'ownerId' | 'mayContact' | 'stats'> {
  rows: CardRow[]
  /** What the card is about, for the form in which the user quotes on it. */
  inquiryRows: CardRow[]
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

const readCommon = ({
  card_id,
  publisher_uid = '',
  can_contact,
  stats,
}: Pick<HallCardRecord, 'card_id' | 'publisher_uid' | 'can_contact' | 'stats'>) => ({
  id: Number(card_id),
  ownerId: String(publisher_uid),
  mayContact: can_contact,
  stats,
})

/** Removes the unit: 8 for "8 台". */
const withoutUnit = (quantity: string) => quantity.replace(/\s*[张台个套件块卡片条组批箱颗根]$/, '')

/** Skips cards without an id, or of an unknown kind. */
export const readHallCards = (records: readonly HallCardRecord[]): HallCard[] =>
  records.flatMap(record => {
    const common = readCommon(record)
    const kind = readCardKind(record.card_type)
    const { title, category, model, description, quantity, highlights } = record.card
    if (!(common.id > 0) || !kind) return []
    return [
      {
        ...common,
        kind,
        title: title || [category, model].filter(Boolean).join(' ') || description || '公开需求',
        quantity: withoutUnit(quantity) || '--',
        regions: highlights
          .filter(({ label, value }) => label.trim() === '供货地区' && value.trim())
          .map(({ value }) => value.trim()),
        published: record.latest_published_at,
        expiresAt: readMoment(record.expires_at, { endOfDay: true }), // a date without a time includes that day
      },
    ]
  })

/** Whether a card has expired. The server sends no event then, so the list checks the time itself. */
export const isExpired = ({ expiresAt }: HallCard, now: number) => expiresAt > 0 && now >= expiresAt

/** 3分钟前发布. Some servers send a finished text, with or without 发布 at its end. */
export function formatPublishedAgo(published: string, now: number) {
  if (/(?:刚刚|\d+\s*(?:分钟|小时|天)前)(?:发布)?$/.test(published))
    return published.endsWith('发布') ? published : `${published}发布`
  const time = readTime(published)
  return time ? `${formatAgo(time, now)}发布` : published
}

export function readHallDetail(record: HallDetailRecord): HallDetail {
  const common = readCommon(record)
  if (!(common.id > 0)) throw new Error('订单大厅详情数据格式异常')
  const { card, publisher } = record
  const kind = readCardKind(record.card_type) ?? 'other'
  const facts = readFacts(card, kind)
  const { category, model, description, quantity, origin } = facts
  const title = card.title?.trim() ?? ''
  const demand = model || description || title
  const goodsName = takesQuotes(kind) ? demand : [category, model].filter(Boolean).join(' ')
  // Products have the same labels as purchases.
  const rows = takesQuotes(kind)
    ? [
        { label: '品类', value: category },
        { label: '需求', value: demand },
        { label: '数量', value: quantity },
      ]
    : [
        { label: '需求地区', value: origin },
        { label: '预算范围', value: card.budget ?? '' },
        { label: '期望交货期', value: labelOf('delivery', card.delivery_date) },
      ]
  return {
    ...common,
    kind,
    title: title || goodsName || `${kinds[kind].hall.name}详情`,
    rows: rows.filter(({ value }) => value),
    // Without the deadline, which changes whenever the card is forwarded.
    inquiryRows: getInquiryRows({ ...facts, model: demand, description: model ? description : '' }),
    publisher: {
      id: String(publisher.uid ?? ''),
      isCompany: publisher.subject_type === 'enterprise',
      name: publisher.name,
      avatar: publisher.avatar,
      tags: publisher.tags.slice(0, 6), // they are shown in one line
      business: publisher.main_business,
      location: publisher.location,
      phone: publisher.phone ?? '',
    },
  }
}

/** A quote on an inquiry. */
export interface HallQuote {
  id: number
  userId: string
  name: string
  avatar: string
  /** Without the currency: 2,186,000. Empty if the price isn't fixed yet. */
  price: string
  quantity: string
  delivery: string
  remark: string
}

/** Skips quotes without an id or a user. */
export const readHallQuotes = (records: readonly HallQuoteRecord[]): HallQuote[] =>
  records
    .map(({ id, user, price, quantity, exchange_time, remark }) => ({
      id: Number(id),
      userId: String(user.uid ?? ''),
      name: user.nickname || '报价用户',
      avatar: user.avatar,
      price: formatExactPrice(price.trim()),
      quantity,
      delivery: exchange_time,
      remark,
    }))
    .filter(({ id, userId }) => id && userId)
