import type { Fields, Id } from '@/api/parameters'
import { readSupplyCard, readSupplyChange } from '@/api/supply'
import type { SupplyCardPayload } from '@/api/supply'
import { getServerTime } from '@/platform/serverTime'
import { buildLegacyRows, readFacts, readDisplayRows, buildFactRows } from './facts'
import { findCardKind, findLegacyCardKind, kinds, readCardKind } from './kinds'
import type { AnyKind } from './kinds'
import { readSummaryRows } from './summaryRows'
import type { CardRow } from './summaryRows'
import { formatMoment, readMoment } from './times'

/**
 * An inquiry, a purchase or a product as it appears in one group. The same card can be in several groups, with its own
 * entry in each. Legacy cards come from earlier versions of the app.
 */
export interface SupplyCard {
  readonly kind: AnyKind
  /** A legacy card can't be changed or closed. */
  readonly isLegacy: boolean
  /** Identifies the card in its group: the ids of the group and the message. Empty if either is missing. */
  readonly key: string
  readonly groupId: Id
  /** Id of the message that shows the card. */
  readonly logId: Id
  readonly cardId: Id
  /** Empty for legacy cards. */
  readonly entryId: Id
  /** Rises with every change of the entry. */
  readonly revision: number
  readonly status: 'open' | 'closed' | 'expired'
  /** All times in milliseconds; 0 is none. */
  readonly expiresAt: number
  readonly editedAt: number
  readonly sentAt: number
  readonly quoteCount: number
  readonly hasQuoted: boolean
  readonly publisher: Publisher
  /** The user sent the message. Only set for legacy cards, which may not name their publisher. */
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

/** Reads a card from a message, from a reply, or from its payload alone. */
export function readCard(source: Fields): SupplyCard {
  const payload = readSupplyCard(source)
  const { msn_type, card_type } = payload
  const legacyKind = findLegacyCardKind(msn_type)
  const defaultKind = card_type ? 'other' : 'inquiry' // a card without any type is an inquiry
  const kind = readCardKind(card_type) ?? findCardKind(msn_type) ?? legacyKind ?? defaultKind
  return legacyKind ? readLegacyCard(payload, kind) : readCurrentCard(payload, kind)
}

/** Fields that current and legacy cards share. */
const readCommonFields = (payload: SupplyCardPayload) => ({
  key: getKey(payload),
  groupId: payload.group_id ?? '',
  logId: payload.log_id ?? '',
  cardId: payload.card_id ?? '',
  sentAt: readMoment(payload.sent_at),
  quoteCount: payload.quote_count ?? 0,
  hasQuoted: payload.has_quoted === 1,
  publisher: readPublisher(payload),
  payload,
})

const getKey = ({ group_id, log_id }: SupplyCardPayload) => (group_id && log_id ? `${group_id}:${log_id}` : '')

const isClosed = ({ entry_status, card_status, is_closed }: SupplyCardPayload) =>
  is_closed || entry_status === 'closed' || card_status === 'ended'

/** Combines the status of the entry with the card's own. */
function readCurrentStatus(payload: SupplyCardPayload) {
  if (isClosed(payload)) return 'closed'
  return payload.entry_status === 'active' && payload.card_status === 'active' ? 'open' : 'expired'
}

/** An open legacy card has no status. */
function readLegacyStatus(payload: SupplyCardPayload) {
  if (isClosed(payload)) return 'closed'
  return payload.is_expired || payload.entry_status === 'expired' ? 'expired' : 'open'
}

function readCurrentCard(payload: SupplyCardPayload, kind: AnyKind): SupplyCard {
  const { entry_id: entryId = '', entry_revision: revision = 0, title = '', tag = '' } = payload
  return {
    ...readCommonFields(payload),
    kind,
    isLegacy: false,
    entryId,
    revision,
    status: readCurrentStatus(payload),
    expiresAt: readMoment(payload.expires_at),
    editedAt: readMoment(payload.edited_at),
    isOwnMessage: false,
    title: title.trim(),
    tag: tag.trim(),
    rows: readDisplayRows(payload),
  }
}

const DAY = 86_400_000

function readLegacyCard(payload: SupplyCardPayload, kind: AnyKind): SupplyCard {
  const facts = readFacts(payload, kind)
  const commonFields = readCommonFields(payload)
  const summaryRows = readSummaryRows(payload)
  const expiresAt = readLegacyExpiry(payload, commonFields.sentAt, summaryRows)
  const { title, tag } = payload
  return {
    ...commonFields,
    kind,
    isLegacy: true,
    entryId: '',
    revision: 0,
    status: readLegacyStatus(payload),
    expiresAt,
    editedAt: 0,
    isOwnMessage: payload.is_sent === 1,
    title: title?.trim() || kinds[kind].legacy?.title || kinds[kind].title,
    tag: facts.model || tag?.trim() || facts.category,
    rows: buildLegacyRows(payload, facts, kind, formatValidity(expiresAt, summaryRows, payload)),
  }
}

/** The end of the validity, in milliseconds; 0 when unknown. Some cards have a date, others a number of days. */
function readLegacyExpiry(payload: SupplyCardPayload, sentAt: number, summaryRows: readonly CardRow[]) {
  const date = payload.valid_until || payload.expires_at || findValidityText(summaryRows)
  // A date without a year means the one nearest to `sentAt`.
  const expiresAt = readMoment(date, { endOfDay: true, near: sentAt || undefined })
  if (expiresAt) return expiresAt
  const { valid_days: days = 0 } = payload
  // At `expiresAt` a card has expired. After a number of days it is still valid at the exact end, hence the 1.
  return days > 0 && sentAt ? sentAt + days * DAY + 1 : 0
}

const findValidityText = (rows: readonly CardRow[]) =>
  rows.find(({ label, value }) => value && /有效|截止/.test(label))?.value

/** End of the validity: 06-30 18:00. If only the duration is known: 3天. */
const formatValidity = (expiresAt: number, rows: readonly CardRow[], { valid_days: days = 0 }: SupplyCardPayload) =>
  expiresAt ? formatMoment(expiresAt) : (findValidityText(rows) ?? (days > 0 ? `${days}天` : ''))

/** The publisher can differ from the sender of the message. */
function readPublisher({ user_id, publisher, user }: SupplyCardPayload): Publisher {
  const findField = (name: 'remark_name' | 'nickname' | 'avatar') => publisher?.[name] || user?.[name] || ''
  return {
    id: user_id || publisher?.uid || user?.uid || '',
    name: findField('remark_name') || findField('nickname'),
    publicName: findField('nickname'),
    avatar: findField('avatar'),
  }
}

/** Several listeners read each frame, and it is converted only once. */
const updatesBySource = new WeakMap<Fields, SupplyCardPayload | undefined>()

/** Reads the new state of a card from a frame or from the reply to a change. */
export function readCardUpdate(source: Fields): SupplyCardPayload | undefined {
  if (updatesBySource.has(source)) return updatesBySource.get(source)
  const { group_id, log_id, card } = readSupplyChange(source)
  const update = card && { ...card, ...(group_id && { group_id }), ...(log_id && { log_id }) }
  updatesBySource.set(source, update)
  return update
}

/** Returns the same card when the update isn't newer or belongs to another card. */
export function updateCard(card: SupplyCard, update: SupplyCardPayload): SupplyCard {
  const key = getKey(update)
  if (card.isLegacy || !key || key !== card.key || (update.entry_revision ?? 0) <= card.revision) return card
  return readCurrentCard({ ...card.payload, ...update }, card.kind)
}

export const getFacts = ({ payload, kind }: SupplyCard) => readFacts(payload, kind)

export const getValidity = ({ expiresAt, rows, payload }: SupplyCard) => formatValidity(expiresAt, rows, payload)

/**
 * Rows for the detail sheet. For an unknown kind these are the server's summary rows, because its facts have no labels
 * here.
 */
export const getDetailRows = (card: SupplyCard) =>
  card.kind === 'other' && card.rows.length ? card.rows : buildFactRows(getFacts(card), card.kind, getValidity(card))

/** Whether the fetched card may replace the shown one: the same card in the same group, and not older. */
export const isUpToDate = (fetched: SupplyCard, shown: SupplyCard) =>
  (!fetched.key || !shown.key || fetched.key === shown.key) && fetched.revision >= shown.revision

/** Open and not expired. The server sends no event when a card expires. */
export const isActive = ({ status, expiresAt }: SupplyCard, now = getServerTime()) =>
  status === 'open' && !(expiresAt > 0 && now >= expiresAt)

/** Status text over an inactive card. */
export const getInactiveLabel = ({ status }: SupplyCard) => (status === 'closed' ? '已关闭' : '已失效')
