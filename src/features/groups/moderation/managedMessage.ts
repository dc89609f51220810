import { getFacts, getValidity, readCard } from '@/domain/cards/card'
import { isPriceLabel, tellFacts } from '@/domain/cards/facts'
import type { CardRow } from '@/domain/cards/lines'
import { kinds } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { formatSupplyCardPriceWithCurrency } from '@/domain/cards/texts'
import { firstNonEmptyText, firstSet, parseRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readContent } from '@/domain/messages/content'
import { labelOfType } from '@/domain/messages/kinds'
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
  | { kind: 'card', card?: AnyKind, title: string, badge: string, rows: readonly PreviewRow[] }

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
  }
  const record = parseRecord(content)
  if (record) return { kind: 'card', title: firstNonEmptyText(record.title, record.name) || labelOfType(type), badge: '卡片消息', rows: [] }
  return { kind: 'text', text: firstNonEmptyText(...valuesOf(source, 'plain_text'), content) }
}

function previewCard(source: Fields): MessagePreview {
  const card = readCard(source)
  const facts = getFacts(card)
  const { name, title, tells, older } = kinds[card.kind]
  const rows = tellFacts(facts, card.kind, getValidity(card), older?.tells ?? tells).map(row => ({ ...row, isPrice: isPriceLabel(row.label, card.kind) }))
  const shown = card.isLive && card.rows.length ? card.rows : rows
  // A live card has its category only as a tag.
  const category = shown.some(({ label }) => label === '品类') ? [] : [{ label: '品类', value: facts.category }]
  return {
    kind: 'card',
    card: card.kind,
    title: firstNonEmptyText(card.payload.title, ...valuesOf(card.payload, 'card_title')) || title,
    badge: facts.model || facts.category || name,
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
    rows: [
      { label: '价格', value: formatSupplyCardPriceWithCurrency(listing.price), isPrice: true },
      { label: '描述', value: firstNonEmptyText(listing.desc, listing.description) },
      { label: '状态', value: conditionLine(listing) },
      { label: '发布时间', value: firstNonEmptyText(...valuesOf(listing, 'release_time', 'create_time')) },
    ].filter(({ value }) => value),
  }
}

/** The words by which loaded messages are found. */
export function getSearchText({ sender, preview }: ManagedMessage) {
  const words = preview.kind === 'card' ? [preview.title, preview.badge, ...preview.rows.flatMap(({ label, value }) => [label, value])] : [preview.text]
  return [...words, sender].join(' ').toLowerCase()
}
