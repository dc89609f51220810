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
 * An inquiry, a purchase or a product as it stands in one group. The same card can stand in several, each with its own
 * entry. Whatever of the server's many shapes it came in, this is how the app knows it.
 */
export interface SupplyCard {
  readonly kind: AnyKind
  /** Its owner can change and close it. Cards of earlier versions stay as they were sent. */
  readonly isLive: boolean
  /** Names this card in this group; empty when the record doesn't say where it stands. */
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
  /** An older card doesn't always name its publisher; then the message tells whether it is one's own. */
  readonly isOwnMessage: boolean
  readonly title: string
  readonly tag: string
  readonly rows: readonly CardRow[]
  /** Everything that came with it, as one record. */
  readonly payload: SupplyCardPayload
  /** Only a link tells of it, which anybody could have written: people can read it, and no more. */
  readonly isUnchecked?: boolean
}

interface Publisher {
  id: Id
  name: string
  /** Without what the viewer calls them: this one may go out with a link. */
  publicName: string
  avatar: string
}

/** Reads a message that brings a card, a reply, or a payload alone. */
export function readCard(source: Fields): SupplyCard {
  const payload = readSupplyCard(source)
  const { msn_type, card_type } = payload
  const older = kindOfOlderMessage(msn_type)
  const kind = readCardKind(card_type) ?? kindOfMessage(msn_type) ?? older ?? (card_type ? 'other' : 'inquiry')
  return older ? readOlder(payload, kind) : readLive(payload, kind)
}

/** What both have. */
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

/** Of the card in this group, and of the card itself. Cards of earlier versions don't say that they are open. */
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

/** Who published it, which need not be who brought it into the group. */
function readPublisher({ user_id, publisher, user }: SupplyCardPayload): Publisher {
  const first = (name: 'remark_name' | 'nickname' | 'avatar') => publisher?.[name] || user?.[name] || ''
  return {
    id: user_id || publisher?.uid || user?.uid || '',
    name: first('remark_name') || first('nickname'),
    publicName: first('nickname'),
    avatar: first('avatar'),
  }
}

/** The server tells a new state of a card in a frame, and in its reply to who has changed it. */
export function readUpdate(told: Fields): SupplyCardPayload | undefined {
  const { group_id, log_id, card } = readSupplyChange(told)
  return card && { ...card, ...group_id && { group_id }, ...log_id && { log_id } }
}

/** The card with what is new; the same card when the update is of another one, or isn't newer. */
export function updateCard(card: SupplyCard, update: SupplyCardPayload): SupplyCard {
  const key = keyOf(update)
  if (!card.isLive || !key || key !== card.key || (update.entry_revision ?? 0) <= card.revision) return card
  return readLive({ ...card.payload, ...update }, card.kind)
}

export const getFacts = ({ payload, kind }: SupplyCard) => readFacts(payload, kind)

/** Until when it is good: 06-30 18:00. */
export const getValidity = ({ expiresAt, rows }: SupplyCard) => expiresAt ? formatMoment(expiresAt) : findValidity(rows) ?? ''

/** All that is known of it, for who looks closer. */
export const getDetails = (card: SupplyCard) => card.kind === 'other' && card.rows.length ? card.rows : tellFacts(getFacts(card), card.kind, getValidity(card))

/** Whether one state of a card may stand for another: it is the same card in the same group, and not an older state. */
export const isUpToDate = (fetched: SupplyCard, shown: SupplyCard) =>
  (!fetched.key || !shown.key || fetched.key === shown.key) && fetched.revision >= shown.revision

/** Open, and not past its time: that comes without any word from the server. */
export const isActive = ({ status, expiresAt }: SupplyCard, now = getServerTime()) =>
  status === 'open' && !(expiresAt > 0 && now >= expiresAt)

/** What is stamped over a card that is no longer active. */
export const getInactiveWord = ({ status }: SupplyCard) => status === 'closed' ? '已关闭' : '已失效'
