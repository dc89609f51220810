import type { ManagedCardRecord, ManagedEntryRecord, SupplyCardPayload, SupplyCardType } from '@/api/supply'
import { getFacts, readCard } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, takesQuotes } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { formatSupplyCardPriceText, normalizeSupplyCardPriceText } from '@/domain/cards/texts'
import { readMoment } from '@/domain/cards/times'
import { getServerTime } from '@/platform/serverTime'
import { formatInChina } from '@/ui/formatTime'

/** Status of a card, or of one of its messages. */
export type Lifecycle = 'effective' | 'closed' | 'expired'
export type LifecycleFilter = Lifecycle | 'all'

export const lifecycleLabels: Record<Lifecycle, string> = { effective: '生效中', closed: '已关闭', expired: '已过期' }

/** A message with a card that the user has published in a group. */
export interface ManagedEntry {
  id: number
  /** 0 when unknown. Such a message can't be changed. */
  revision: number
  lifecycle: Lifecycle
  isEdited: boolean
  /** In milliseconds. */
  sentAt: number
  quoteCount: number
  contactCount: number
  /** What its group sees, which can differ from the card's other messages. Undefined until it has loaded. */
  content?: SupplyCard
}

export interface ManagedGroup {
  id: number
  name: string
  avatar: string
  memberAvatars: string[]
  entries: ManagedEntry[]
}

/** A card with its messages in all groups. */
export interface ManagedCard {
  id: number
  kind: AnyKind
  /** Its current content. */
  content: SupplyCard
  title: string
  groups: ManagedGroup[]
  lifecycle: Lifecycle
  /** Lowest and highest quote. */
  prices: { min?: string; max?: string }
  /** Users who have contacted the owner, in all groups. */
  contactCount: number
  /** Users who have contacted the owner about a message that is still effective. */
  effectiveContactCount: number
}

/** Unknown values count as closed, because such messages can't be changed. */
const lifecycleByStatus: Partial<Record<string, Lifecycle>> = {
  active: 'effective',
  edited: 'effective',
  expired: 'expired',
}

function readEntry(
  {
    entry_id,
    entry_revision,
    entry_status,
    edited_at,
    sent_at,
    quote_count,
    contact_user_count,
    card_payload,
  }: ManagedEntryRecord,
  card_type: SupplyCardType,
): ManagedEntry {
  const lifecycle = lifecycleByStatus[entry_status] ?? 'closed'
  return {
    id: Number(entry_id),
    revision: entry_revision,
    lifecycle,
    isEdited: lifecycle === 'effective' && Boolean(edited_at),
    sentAt: readMoment(sent_at),
    quoteCount: quote_count,
    contactCount: contact_user_count,
    content: card_payload && readCard({ ...card_payload, card_type }),
  }
}

export function readManagedCard(record: ManagedCardRecord): ManagedCard {
  const { card_id, card_type, card_payload, quote_price_range = {} } = record
  // The list only contains the user's own cards.
  const content = { ...readCard({ ...card_payload, card_type, card_id }), isOwnMessage: true }
  const facts = getFacts(content)
  const groups = record.groups.map(group => ({
    id: Number(group.group_id),
    name: group.group_name || '未命名群聊',
    avatar: group.group_avatar,
    memberAvatars: group.group_avatar_members.filter(Boolean),
    entries: group.entries.map(entry => readEntry(entry, card_type)),
  }))
  return {
    id: Number(card_id),
    kind: content.kind,
    content,
    title: facts.model || content.title || facts.category || kinds[content.kind].title,
    groups,
    lifecycle: getLifecycle(
      record.display_status,
      groups.flatMap(({ entries }) => entries),
    ),
    prices: quote_price_range,
    contactCount: record.contact_user_count,
    effectiveContactCount: record.effective_contact_user_count,
  }
}

/** Uses the server's status if it is `closed` or `expired`. Otherwise the status depends on the card's messages. */
function getLifecycle(status: string, entries: readonly ManagedEntry[]): Lifecycle {
  if (status === 'closed' || status === 'expired') return status
  if (entries.some(({ lifecycle }) => lifecycle === 'effective')) return 'effective'
  return entries.length && entries.every(({ lifecycle }) => lifecycle === 'expired') ? 'expired' : 'closed'
}

/**
 * The main message of a card: its content and end date are shown as those of the card. Messages can differ when only
 * some of them were changed. The server's list names the main one; otherwise it is the latest. `ids` limits the search
 * to these messages.
 */
export function findMainEntry(managedCard: ManagedCard, ids?: readonly number[]) {
  const effectiveEntries = getEntries(managedCard, 'effective').filter(({ id }) => !ids || ids.includes(id))
  const candidates = effectiveEntries.length ? effectiveEntries : getEntries(managedCard)
  const listedEntry = candidates.find(({ id }) => id === Number(managedCard.content.entryId))
  return listedEntry ?? candidates.toSorted((one, other) => other.sentAt - one.sentAt)[0]
}

/** Merges the current state of a message into the record. Older revisions are ignored. */
export function mergeEntryDetail(
  record: ManagedCardRecord,
  payload: SupplyCardPayload,
  now = getServerTime(),
): ManagedCardRecord {
  const { entry_revision, entry_status, expires_at, edited_at, quote_count } = payload
  const id = Number(payload.entry_id)
  const currentEntry = record.groups.flatMap(({ entries }) => entries).find(({ entry_id }) => Number(entry_id) === id)
  if (!currentEntry || (entry_revision && entry_revision < currentEntry.entry_revision)) return record
  // The end date decides whether the message has expired. Of the new `entry_status`, only `closed` counts.
  const expiresAt = readMoment(expires_at)
  const statusByTime = expiresAt && expiresAt <= now ? 'expired' : currentEntry.entry_status
  const updatedEntry: ManagedEntryRecord = {
    ...currentEntry,
    entry_revision: entry_revision || currentEntry.entry_revision,
    entry_status: entry_status === 'closed' ? 'closed' : statusByTime,
    edited_at: edited_at ?? currentEntry.edited_at,
    quote_count: quote_count ?? currentEntry.quote_count,
    card_payload: { ...currentEntry.card_payload, ...payload },
  }
  const isMainEntry = findMainEntry(readManagedCard(record))?.id === id
  return {
    ...record,
    card_payload: { ...record.card_payload, ...(isMainEntry && payload) },
    groups: record.groups.map(group => ({
      ...group,
      entries: group.entries.map(entry => (entry === currentEntry ? updatedEntry : entry)),
    })),
  }
}

/** Whether the card has expired since it was loaded. */
export const hasExpired = ({ lifecycle, content: { expiresAt } }: ManagedCard, now: number) =>
  lifecycle === 'effective' && expiresAt > 0 && expiresAt <= now

export const getEntries = ({ groups }: Pick<ManagedCard, 'groups'>, lifecycle: LifecycleFilter = 'all') =>
  groups.flatMap(({ entries }) => entries).filter(entry => lifecycle === 'all' || entry.lifecycle === lifecycle)

/** Number of quotes for an inquiry. For other kinds, number of users who have contacted the publisher. */
export function countResponses(managedCard: ManagedCard, lifecycle: LifecycleFilter = 'all') {
  const { kind, contactCount, effectiveContactCount } = managedCard
  const hasQuotes = takesQuotes(kind)
  if (!hasQuotes && lifecycle === 'all') return contactCount
  if (!hasQuotes && lifecycle === 'effective') return effectiveContactCount
  return getEntries(managedCard, lifecycle).reduce(
    (sum, entry) => sum + (hasQuotes ? entry.quoteCount : entry.contactCount),
    0,
  )
}

export function describeResponses(kind: AnyKind, count: number) {
  if (takesQuotes(kind)) return count ? `${count}个报价` : '暂无报价'
  return count ? `${count}人已联系` : '暂无联系'
}

/** 21.48～22万, or the only known price. */
export function formatPriceRange({ min, max }: ManagedCard['prices']) {
  const [lowest, highest] = [readPrice(min), readPrice(max)]
  if (!lowest.text || !highest.text) return lowest.text || highest.text
  if (lowest.text === highest.text || lowest.amount === highest.amount) return lowest.text
  const hasSameUnit = lowest.text.endsWith('万') && highest.text.endsWith('万')
  return `${hasSameUnit ? lowest.text.slice(0, -1) : lowest.text}～${highest.text}`
}

/**
 * The amount, and a text without trailing zeros: 800.50 becomes 800.5. From 10,000 on, the text is in 万 and has none.
 */
function readPrice(price?: string) {
  const amount = Number(normalizeSupplyCardPriceText(price).replaceAll(',', ''))
  const text = formatSupplyCardPriceText(price)
  return { amount, text: amount < 10_000 ? text.replace(/(\.\d*?)0+$/, '$1').replace(/\.$/, '') : text }
}

/** Text with the number of messages in each status, or in the given one. */
export function describeEntryCounts(managedCard: ManagedCard, lifecycle: LifecycleFilter) {
  const countEntries = (filter: LifecycleFilter) => getEntries(managedCard, filter).length
  return lifecycle === 'all'
    ? `生效中 ${countEntries('effective')} · 已关闭 ${countEntries('closed')} · 已过期 ${countEntries('expired')}`
    : `${lifecycleLabels[lifecycle]} ${countEntries(lifecycle)} 条 · 共 ${countEntries('all')} 条`
}

/** 06-30 */
export const formatExpiry = ({ content }: ManagedCard) =>
  content.expiresAt ? formatInChina(content.expiresAt).slice(5, 10) : '--'

/**
 * Title of a message in its group: 首次发送 and 再次发送, or with more than two messages 第 1 次发送, 第 2 次发送 and
 * so on.
 */
export function getEntryTitle({ entries }: ManagedGroup, id: number) {
  const index = Math.max(
    0,
    entries.findIndex(entry => entry.id === id),
  )
  return entries.length > 2 ? `第 ${index + 1} 次发送` : ['首次发送', '再次发送'][index]!
}

/** Groups with their visible messages. Groups without any are left out. */
export const filterGroupEntries = ({ groups }: ManagedCard, isVisible: (entry: ManagedEntry) => boolean) =>
  groups
    .map(group => ({ ...group, visibleEntries: group.entries.filter(isVisible) }))
    .filter(({ visibleEntries }) => visibleEntries.length)
