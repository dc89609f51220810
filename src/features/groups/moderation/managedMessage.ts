import { getFacts, getValidity, readCard } from '@/domain/cards/card'
import { isPriceLabel, tellFacts } from '@/domain/cards/facts'
import type { CardRow } from '@/domain/cards/lines'
import { kinds } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { formatSupplyCardPriceWithCurrency } from '@/domain/cards/texts'
import { firstNonEmptyText, firstSet, parseRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readContent } from '@/domain/messages/content'
import { kindNamed, labelOfType } from '@/domain/messages/kinds'
import { getGoodsKey, readGoodsCard } from '@/domain/messages/market/goods'
import type { GoodsCard } from '@/domain/messages/market/goods'
import { getKnownFacts } from '@/domain/messages/market/useMarketFacts'
import { getGroupMessageSenderName } from '@/domain/messages/sender'
import { conditionLine } from '@/domain/trade/listing'
import { formatMinute, formatRecent, readTime } from '@/ui/formatTime'

/** A message as who cleans up a group sees it: small, and only to be read. */
export interface ManagedMessage {
  id: string
  sender: string
  avatar: string
  /** 09:36, 昨天 22:05, 06-17 18:05 */
  time: string
  canDelete: boolean
  preview: MessagePreview
}

declare module '@/screen/changes' { interface ChangingRecords { managedMessage: ManagedMessage } }

export type MessagePreview =
  | { kind: 'text' | 'notice' | 'emoji', text: string }
  | { kind: 'picture' | 'video', text: string, src: string }
  | { kind: 'goods', goods: GoodsCard }
  | { kind: 'card' } & CardPreview

export interface CardPreview {
  card?: AnyKind
  title: string
  badge: string
  image?: string
  rows: readonly PreviewRow[]
}

interface PreviewRow extends CardRow {
  isPrice?: boolean
}

/** Messages without an id can't be named to the server, and are left out. */
export function readManagedMessages(list: readonly Fields[]): ManagedMessage[] {
  return list.flatMap((source) => {
    const id = firstSet(...valuesOf(source, 'log_id', 'service_log_id'), source.id, ...valuesOf(source, 'message_id'))
    return id === undefined ? [] : [{
      id: String(id),
      sender: getGroupMessageSenderName(source) || '群成员',
      avatar: firstNonEmptyText(source.avatar, ...valuesOf(source, 'sender_avatar'), recordOf(source, 'user', 'sender').avatar),
      get time() { return readSendTime(source) },
      canDelete: !valuesOf(source, 'can_delete').includes(false),
      preview: previewOf(source),
    }]
  })
}

function readSendTime(source: Fields) {
  const told = firstNonEmptyText(...valuesOf(source, 'send_date'))
  const time = readTime(valuesOf(source, 'create_time', 'send_time').find(Boolean) ?? source.timestamp ?? told)
  return time ? formatRecent(time, 1) ?? formatMinute(time) : told
}

function previewOf(source: Fields): MessagePreview {
  const { kind, type, content } = readContent(source)
  if (kind === 'notice') return { kind: 'notice', text: content || '[系统消息]' }
  if (kind === 'withdrawn' || valuesOf(source, 'is_revoked').some(readFlag)) return { kind: 'notice', text: '[已撤回消息]' }
  switch (kind) {
    case 'picture': return { kind, src: content, text: '[图片]' }
    case 'video': return { kind, src: firstNonEmptyText(...valuesOf(source, 'cover', 'cover_url')), text: '视频' }
    case 'emoji': return { kind, text: content.replace(/^\[emoji:([\w-]+)\]$/, '$1') }
    case 'liveCard':
    case 'supplyCard': return previewCard(source)
    case 'listing': return previewListing(parseRecord(content) ?? {}, type === 10)
    case 'goods': return { kind, goods: readGoodsCard(source) }
  }
  const record = parseRecord(content)
  const title = record ? firstNonEmptyText(record.title, record.name) || labelOfType(type) : kindNamed(kind).tell?.(type, content)
  if (title) return { kind: 'card', title, badge: '卡片消息', image: pictureOf(record), rows: [] }
  return { kind: 'text', text: firstNonEmptyText(...valuesOf(source, 'plain_text'), content) }
}

const pictureOf = (card?: Fields) => firstNonEmptyText(...valuesOf(card, 'main_img', 'image', 'cover', 'cover_url', 'thumb', 'thumbnail'))

function previewCard(source: Fields): MessagePreview {
  const card = readCard(source)
  const facts = getFacts(card)
  const { name, title, tells, older } = kinds[card.kind]
  const rows = tellFacts(facts, card.kind, getValidity(card), older?.tells ?? tells).map(row => ({ ...row, isPrice: isPriceLabel(row.label, card.kind) }))
  const heading = firstNonEmptyText(card.payload.title, ...valuesOf(card.payload, 'card_title')) || title
  const shown = card.isLive && card.rows.length ? card.rows : rows
  // A live card has its category only as a tag.
  const category = shown.some(({ label }) => label === '品类') ? [] : [{ label: '品类', value: facts.category }]
  return {
    kind: 'card',
    card: card.kind,
    title: heading,
    badge: [facts.model, facts.category].find(text => text && !heading.includes(text)) ?? name,
    image: pictureOf(card.payload),
    rows: [...category, ...shown].filter(({ value }) => value.trim()),
  }
}

function previewListing(listing: Fields, isWanted: boolean): MessagePreview {
  const name = isWanted ? '闲置求购' : '闲置商品'
  return {
    kind: 'card',
    card: isWanted ? 'purchase' : 'product',
    title: firstNonEmptyText(listing.title, ...valuesOf(listing, 'store_name'), listing.name) || name,
    badge: name,
    image: pictureOf(listing),
    rows: [
      { label: '价格', value: formatSupplyCardPriceWithCurrency(listing.price), isPrice: true },
      { label: '描述', value: firstNonEmptyText(listing.desc, listing.description) },
      { label: '状态', value: conditionLine(listing) },
      { label: '发布时间', value: firstNonEmptyText(...valuesOf(listing, 'release_time', 'create_time')) },
    ].filter(({ value }) => value),
  }
}

/** Goods as a card, with what the mall has answered so far. */
export function previewGoods(goods: GoodsCard): CardPreview {
  const { typeLabel, title, image, price, priceUnknown, lines = [], over = '' } = { ...goods, ...getKnownFacts(getGoodsKey(goods)) }
  return {
    title,
    badge: typeLabel,
    image,
    rows: [
      { label: '价格', value: priceUnknown ? '' : formatSupplyCardPriceWithCurrency(price), isPrice: true },
      { label: '状态', value: over || lines.join(' ') },
    ].filter(({ value }) => value),
  }
}

/** The words by which loaded messages are found. */
export function getSearchText({ sender, preview }: ManagedMessage) {
  const card = preview.kind === 'goods' ? previewGoods(preview.goods) : preview
  const words = 'rows' in card ? [card.title, card.badge, ...card.rows.flatMap(({ label, value }) => [label, value])] : [card.text]
  return [...words, sender].join(' ').toLowerCase()
}
