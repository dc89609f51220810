import { readListingContent } from '@/api/chats'
import { readCardContent } from '@/api/groupMessages'
import type { ManagedMessage as MessageRecord } from '@/api/groupMessages'
import { getFacts, getValidity, readCard } from '@/domain/cards/card'
import { isPriceLabel, buildFactRows } from '@/domain/cards/facts'
import { kinds } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import type { CardRow } from '@/domain/cards/summaryRows'
import { formatSupplyCardPriceWithCurrency } from '@/domain/cards/texts'
import { firstNonEmptyText } from '@/domain/fields'
import { readContent, TEXT } from '@/domain/messages/content'
import type { MessageContent } from '@/domain/messages/content'
import { getKind, getPreviewText } from '@/domain/messages/kinds'
import { getGoodsKey, readGoodsCard } from '@/domain/messages/market/goods'
import type { GoodsCard } from '@/domain/messages/market/goods'
import { getLoadedFacts } from '@/domain/messages/market/useMarketFacts'
import { getGroupMessageSenderName } from '@/domain/messages/sender'
import { formatCondition } from '@/domain/trade/listing'
import { formatDateAndTime, formatRecent, readTime } from '@/ui/formatTime'

/** A message in the lists where owners and admins delete messages. */
export interface ManagedMessage {
  id: string
  sender: string
  avatar: string
  /** Such as 09:36, 昨天 22:05 or 06-17 18:05. */
  time: string
  canDelete: boolean
  preview: MessagePreview
}

declare module '@/screen/changes' {
  interface ChangingRecords {
    managedMessage: ManagedMessage
  }
}

export type MessagePreview =
  | { kind: 'text' | 'notice' | 'emoji'; text: string }
  | { kind: 'picture' | 'video'; text: string; src: string }
  | { kind: 'goods'; goods: GoodsCard }
  | ({ kind: 'card' } & CardPreview)

export interface CardPreview {
  /** For the mark beside the title. Listings have that of a purchase or a product, and orders and others have none. */
  cardKind?: AnyKind
  title: string
  badge: string
  image?: string
  rows: readonly PreviewRow[]
}

interface PreviewRow extends CardRow {
  isPrice?: boolean
}

/** Skips messages without an id: they can't be deleted. */
export const readManagedMessages = (list: readonly MessageRecord[]) =>
  list.filter(({ log_id }) => log_id).map(readManagedMessage)

const readManagedMessage = (source: MessageRecord): ManagedMessage => ({
  id: String(source.log_id),
  sender: getGroupMessageSenderName(source) || '群成员',
  avatar: source.sender_avatar ?? '',
  // Computed on each rendering, because 昨天 depends on the current day.
  get time() {
    return formatSendTime(source.send_time)
  },
  canDelete: source.can_delete !== false,
  preview: readPreview(source),
})

function formatSendTime(seconds?: number) {
  const time = readTime(seconds)
  return time ? (formatRecent(time, 1) ?? formatDateAndTime(time)) : '' // 1: also yesterday as 昨天
}

function readPreview(source: MessageRecord): MessagePreview {
  const message = readContent(source)
  const { kind, type, content } = message
  switch (kind) {
    case 'notice':
      return { kind, text: content || '[系统消息]' }
    case 'withdrawn':
      return { kind: 'notice', text: '[已撤回消息]' }
    case 'picture':
      return { kind, src: content, text: '[图片]' }
    case 'video':
      return { kind, src: source.cover ?? '', text: '视频' }
    case 'emoji':
      return { kind, text: content.replace(/^\[emoji:([\w-]+)\]$/, '$1') } // the emoji's key
    case 'supplyCard':
    case 'legacyCard':
      return previewCard(source)
    case 'listing':
      return previewListing(content, type === 10) // 9: offer, 10: wish
    case 'goods':
      return { kind, goods: readGoodsCard(source) }
    default:
      return previewOther(message)
  }
}

/**
 * Texts, quotes, orders, refunds, and types that this app version doesn't know. The content is a text, or a record with
 * a title and a picture. Orders and refunds can have only their id: the title is then such as 订单 12.
 */
function previewOther({ kind, type, content }: MessageContent): MessagePreview {
  const card = type === TEXT ? undefined : readCardContent(content) // people also write JSON
  const title = card ? card.title || getPreviewText(type) : getKind(kind).formatContent?.(type, content)
  if (!title) return { kind: 'text', text: content }
  return { kind: 'card', title, badge: '卡片消息', image: card?.main_img, rows: [] }
}

function previewCard(source: MessageRecord): MessagePreview {
  const card = readCard(source)
  const facts = getFacts(card)
  const { name, title, labels, legacy } = kinds[card.kind]
  // For legacy cards, and for current ones without rows of their own.
  const factRows = buildFactRows(facts, card.kind, getValidity(card), legacy?.moderationLabels ?? labels).map(row => ({
    ...row,
    isPrice: isPriceLabel(row.label, card.kind),
  }))
  const heading = firstNonEmptyText(card.payload.title) || title
  const rows: readonly PreviewRow[] = !card.isLegacy && card.rows.length ? card.rows : factRows
  // The rows of current cards don't contain the category. Legacy purchase cards call it 需求品类.
  const categoryRow = rows.some(({ label }) => label.endsWith('品类')) ? [] : [{ label: '品类', value: facts.category }]
  return {
    kind: 'card',
    cardKind: card.kind,
    title: heading,
    badge: [facts.model, facts.category].find(text => text && !heading.includes(text)) ?? name,
    image: readCardContent(readContent(source).content)?.main_img,
    rows: [...categoryRow, ...rows].filter(({ value }) => value.trim()),
  }
}

function previewListing(content: string, isWanted: boolean): MessagePreview {
  const name = isWanted ? '闲置求购' : '闲置商品'
  const listing = readListingContent(content) ?? {}
  return {
    kind: 'card',
    cardKind: isWanted ? 'purchase' : 'product',
    title: listing.title || name,
    badge: name,
    image: listing.main_img,
    rows: [
      { label: '价格', value: formatSupplyCardPriceWithCurrency(listing.price), isPrice: true },
      { label: '描述', value: listing.desc ?? '' },
      { label: '状态', value: formatCondition(listing) },
      { label: '发布时间', value: listing.release_time ?? '' },
    ].filter(({ value }) => value),
  }
}

/** A product as a card, with the data that is loaded so far. */
export function previewGoods(goods: GoodsCard): CardPreview {
  const loadedGoods = { ...goods, ...getLoadedFacts(getGoodsKey(goods)) }
  const { typeLabel, title, image, price, isPriceUnknown, lines = [], offlineReason = '' } = loadedGoods
  return {
    title,
    badge: typeLabel,
    image,
    rows: [
      { label: '价格', value: isPriceUnknown ? '' : formatSupplyCardPriceWithCurrency(price), isPrice: true },
      { label: '状态', value: offlineReason || lines.join(' ') },
    ].filter(({ value }) => value),
  }
}

/** The text in which the search looks. */
export function getSearchText({ sender, preview }: ManagedMessage) {
  const card = preview.kind === 'goods' ? previewGoods(preview.goods) : preview
  // Only cards have rows. Other previews are a single text.
  const texts =
    'rows' in card ? [card.title, card.badge, ...card.rows.flatMap(({ label, value }) => [label, value])] : [card.text]
  return [...texts, sender].join(' ')
}
