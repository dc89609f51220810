import type { Fields, Id } from '@/api/parameters'
import { readSupplyCard, readSupplyChange } from '@/api/supply'
import type { SupplyCardPayload } from '@/api/supply'
import { getServerTime } from '@/platform/serverTime'
import { kindOfMessage, kindOfOlderMessage, kinds, readCardKind } from './kinds'
import type { AnyKind } from './kinds'
import { readFacts, readRows, tellFacts, tellOlder } from './facts'
import { readLines } from './lines'
import type { CardRow } from './lines'
import { formatMoment, readMoment } from './times'

/**
 * An inquiry, a purchase or a product as it appears in one group. The same card can be in several groups, with its own
 * entry in each.
 */
export interface SupplyCard {
  readonly kind: AnyKind
  /** The owner can change and close it. Cards of earlier versions can't be changed. */
  readonly isLive: boolean
  /** Identifies the card in its group; empty when the record has no entry. */
  readonly key: string
  readonly groupId: Id
  readonly logId: Id
  readonly cardId: Id
  readonly entryId: Id
  /** Rises with every change. */
  readonly revision: number
  readonly status: 'open' | 'closed' | 'over'
  /** All times in milliseconds; 0 is none. */
  readonly expiresAt: number
  readonly editedAt: number
  readonly sentAt: number
  readonly quoteCount: number
  readonly hasQuoted: boolean
  readonly publisher: Publisher
  /** Older cards don't always name their publisher. The message then says whether it is one's own. */
  readonly isOwnMessage: boolean
  readonly title: string
  readonly tag: string
  readonly rows: readonly CardRow[]
  /** The server's record. */
  readonly payload: SupplyCardPayload
  /** The content comes from a link, which anyone can forge. Such a card is read-only. */
  readonly isUnchecked?: boolean
}

interface Publisher {
  id: Id
  name: string
  /** Without the viewer's private remark, because links may contain it. */
  publicName: string
  avatar: string
}

/** Reads a message with a card, a response, or a payload alone. */
export function readCard(source: Fields): SupplyCard {
  const payload = readSupplyCard(source)
  const { msn_type, card_type } = payload
  const older = kindOfOlderMessage(msn_type)
  const kind = readCardKind(card_type) ?? kindOfMessage(msn_type) ?? older ?? (card_type ? 'other' : 'inquiry')
  return older ? readOlder(payload, kind) : readLive(payload, kind)
}

/** Fields that current and older cards share. */
const readCommon = (payload: SupplyCardPayload) => {
  const { group_id: groupId = '', log_id: logId = '', card_id: cardId = '', quote_count: quoteCount = 0, has_quoted } = payload
  return {
    key: keyOf(payload),
    groupId,
    logId,
    cardId,
    sentAt: readMoment(payload.sent_at),
    quoteCount,
    hasQuoted: has_quoted === 1,
    publisher: readPublisher(payload),
    payload,
  }
}

const keyOf = ({ group_id, log_id }: SupplyCardPayload) => group_id && log_id ? `${group_id}:${log_id}` : ''

/** Combines the status in this group with the card's own. Open cards of earlier versions have no status. */
function readStatus({ entry_status: entry, card_status: card, is_closed, is_expired }: SupplyCardPayload, isLive: boolean) {
  if (is_closed || entry === 'closed' || card === 'ended') return 'closed'
  const isOver = isLive ? entry !== 'active' || card !== 'active' : is_expired || entry === 'expired'
  return isOver ? 'over' : 'open'
}

function readLive(payload: SupplyCardPayload, kind: AnyKind): SupplyCard {
  const { entry_id: entryId = '', entry_revision: revision = 0, title = '', tag = '' } = payload
  return {
    ...readCommon(payload),
    kind,
    isLive: true,
    entryId,
    revision,
    status: readStatus(payload, true),
    expiresAt: readMoment(payload.expires_at),
    editedAt: readMoment(payload.edited_at),
    isOwnMessage: false,
    title: title.trim(),
    tag: tag.trim(),
    rows: readRows(payload),
  }
}

const DAY = 86_400_000

function readOlder(payload: SupplyCardPayload, kind: AnyKind): SupplyCard {
  const facts = readFacts(payload, kind)
  const common = readCommon(payload)
  const { sentAt } = common
  const { valid_days: days = 0, title, tag } = payload
  const lines = readLines(payload)
  const end = payload.valid_until || payload.expires_at || findValidity(lines)
  const expiresAt = readMoment(end, { endOfDay: true, near: sentAt || undefined }) || (days > 0 && sentAt && sentAt + days * DAY + 1) || 0
  return {
    ...common,
    kind,
    isLive: false,
    entryId: '',
    revision: 0,
    status: readStatus(payload, false),
    expiresAt,
    editedAt: 0,
    isOwnMessage: payload.is_sent === 1,
    title: title?.trim() || kinds[kind].older?.title || kinds[kind].title,
    tag: facts.model || tag?.trim() || facts.category,
    rows: tellOlder(payload, facts, kind, expiresAt ? formatMoment(expiresAt) : findValidity(lines) ?? ''),
  }
}

const findValidity = (rows: readonly CardRow[]) => rows.find(({ label, value }) => value && /有效|截止/.test(label))?.value

/** The publisher can differ from the sender of the message. */
function readPublisher({ user_id, publisher, user }: SupplyCardPayload): Publisher {
  const pick = (name: 'remark_name' | 'nickname' | 'avatar') => publisher?.[name] || user?.[name] || ''
  return {
    id: user_id || publisher?.uid || user?.uid || '',
    name: pick('remark_name') || pick('nickname'),
    publicName: pick('nickname'),
    avatar: pick('avatar'),
  }
}

/** Reads the new state of a card from a frame or from the response to a change. */
export function readUpdate(source: Fields): SupplyCardPayload | undefined {
  const { group_id, log_id, card } = readSupplyChange(source)
  return card && { ...card, ...group_id && { group_id }, ...log_id && { log_id } }
}

/** Returns the same card when the update isn't newer or belongs to another card. */
export function updateCard(card: SupplyCard, update: SupplyCardPayload): SupplyCard {
  const key = keyOf(update)
  if (!card.isLive || !key || key !== card.key || (update.entry_revision ?? 0) <= card.revision) return card
  return readLive({ ...card.payload, ...update }, card.kind)
}

export const getFacts = ({ payload, kind }: SupplyCard) => readFacts(payload, kind)

/** End of the validity: 06-30 18:00. */
export const getValidity = ({ expiresAt, rows }: SupplyCard) => expiresAt ? formatMoment(expiresAt) : findValidity(rows) ?? ''

/** Rows for the detail sheet. */
export const getDetails = (card: SupplyCard) => card.kind === 'other' && card.rows.length ? card.rows : tellFacts(getFacts(card), card.kind, getValidity(card))

/** Whether the fetched card may replace the shown one: the same card in the same group, and not older. */
export const isUpToDate = (fetched: SupplyCard, shown: SupplyCard) =>
  (!fetched.key || !shown.key || fetched.key === shown.key) && fetched.revision >= shown.revision

/** Open and not expired. The server sends no event when a card expires. */
export const isActive = ({ status, expiresAt }: SupplyCard, now = getServerTime()) =>
  status === 'open' && !(expiresAt > 0 && now >= expiresAt)

/** Status text over an inactive card. */
export const getInactiveWord = ({ status }: SupplyCard) => status === 'closed' ? '已关闭' : '已失效'
