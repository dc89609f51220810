import type { ManagedCardRecord, ManagedEntryRecord, SupplyCardPayload, SupplyCardType } from '@/api/supply'
import { getFacts, readCard } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, takesQuotes } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { readMoment } from '@/domain/cards/times'
import { getServerTime } from '@/platform/serverTime'

/** Status of a card, or of one of its messages. */
export type Lifecycle = 'effective' | 'closed' | 'expired'
export type LifecycleFilter = Lifecycle | 'all'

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

function readEntry(record: ManagedEntryRecord, card_type: SupplyCardType): ManagedEntry {
  const lifecycle = lifecycleByStatus[record.entry_status] ?? 'closed'
  return {
    id: Number(record.entry_id),
    revision: record.entry_revision,
    lifecycle,
    isEdited: lifecycle === 'effective' && Boolean(record.edited_at),
    sentAt: readMoment(record.sent_at),
    quoteCount: record.quote_count,
    contactCount: record.contact_user_count,
    content: record.card_payload && readCard({ ...record.card_payload, card_type }),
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
    lifecycle: getLifecycle(record.display_status, getEntries({ groups })),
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

/** Groups with their visible messages. Groups without any are left out. */
export const filterGroupEntries = ({ groups }: ManagedCard, isVisible: (entry: ManagedEntry) => boolean) =>
  groups
    .map(group => ({ ...group, visibleEntries: group.entries.filter(isVisible) }))
    .filter(({ visibleEntries }) => visibleEntries.length)
