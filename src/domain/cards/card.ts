import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent, firstSet, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import { kindOfMessage, kindOfOlderMessage, kinds, readCardKind } from './kinds'
import type { AnyKind } from './kinds'
import { readFacts, readRows, tellFacts } from './facts'
import { readLines } from './lines'
import type { CardRow } from './lines'
import { readLivePayload, readOlderPayload, revisionOf } from './layers'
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
  readonly payload: Fields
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

/** Reads a message that brings a card, a detail, or a payload alone. */
export function readCard(source: Fields): SupplyCard {
  const type = firstPresent(...valuesOf(source, 'msn_type'))
  const older = kindOfOlderMessage(type)
  const payload = older ? readOlderPayload(source) : readLivePayload(source)
  const word = firstNonEmptyText(...valuesOf(payload, 'card_type', 'post_type', 'supply_type'))
  const kind = readCardKind(word) ?? kindOfMessage(type) ?? older ?? (word ? 'other' : 'inquiry')
  return older ? readOlder(payload, kind) : readLive(payload, kind)
}

const identify = (payload: Fields) => {
  const groupId = firstPresent(...valuesOf(payload, 'group_id')) ?? ''
  const logId = firstPresent(...valuesOf(payload, 'log_id', 'service_log_id')) ?? ''
  return { groupId, logId, key: groupId !== '' && logId !== '' ? `${groupId}:${logId}` : '' }
}

const countOf = (payload: Fields, ...names: string[]) =>
  Math.max(0, Math.floor(Number(firstPresent(...valuesOf(payload, ...names)) ?? 0)) || 0)

/** That of the card in this group, and that of the card itself. */
function readStatus(...told: unknown[]): SupplyCard['status'] {
  const [entry, card] = told.map(status => String(status ?? '').trim().toLowerCase())
  if (entry === 'closed' || card === 'ended') return 'closed'
  return entry === 'active' && card === 'active' ? 'open' : 'over'
}

function readLive(payload: Fields, kind: AnyKind): SupplyCard {
  const first = (...names: string[]) => firstPresent(...valuesOf(payload, ...names))
  return {
    kind,
    isLive: true,
    ...identify(payload),
    cardId: first('card_id') ?? '',
    entryId: first('entry_id') ?? '',
    revision: revisionOf(payload),
    status: readStatus(first('entry_status', 'status'), first('card_status')),
    expiresAt: readMoment(first('expires_at')),
    editedAt: readMoment(first('edited_at')),
    sentAt: readMoment(first('sent_at', 'send_time')),
    quoteCount: countOf(payload, 'quote_count'),
    hasQuoted: readFlag(first('has_quoted')) ?? false,
    publisher: readPublisher(payload),
    isOwnMessage: false,
    title: firstNonEmptyText(payload.title),
    tag: firstNonEmptyText(payload.tag),
    rows: readRows(payload),
    payload,
  }
}

const EXPIRY = ['valid_time', 'valid_until', 'valid_end_time', 'valid_date', 'expire_time', 'expire_at', 'expires_at', 'expire_date', 'end_time', 'deadline']
const DAY = 86_400_000

function readOlder(payload: Fields, kind: AnyKind): SupplyCard {
  const facts = readFacts(payload, kind)
  const sentAt = readMoment(firstSet(...valuesOf(payload, 'send_time', 'create_time', 'created_at')))
  const days = Number(firstSet(...valuesOf(payload, 'valid_days'))) || 0
  const lines = readLines(payload).filter(({ label, value }) => label && value)
  const named = firstSet(...valuesOf(payload, ...EXPIRY)) ?? findValidity(lines)
  const expiresAt = readMoment(named, { endOfDay: true, near: sentAt || undefined }) || (days > 0 && sentAt && sentAt + days * DAY + 1) || 0
  return {
    kind,
    isLive: false,
    ...identify(payload),
    cardId: firstPresent(...valuesOf(payload, 'card_id', 'post_id', 'supply_id', 'supply_post_id'), payload.id) ?? '',
    entryId: '',
    revision: 0,
    status: readOlderStatus(payload),
    expiresAt,
    editedAt: 0,
    sentAt,
    quoteCount: countOf(payload, 'quote_count', 'quotes_count', 'received_quote_count'),
    hasQuoted: readFlag(firstPresent(...valuesOf(payload, 'has_quoted'))) ?? false,
    publisher: readPublisher(payload),
    isOwnMessage: readFlag(firstPresent(...valuesOf(payload, 'is_sent', 'send_type'))) ?? false,
    title: firstNonEmptyText(payload.title, payload.card_title) || kinds[kind].older?.title || kinds[kind].title,
    tag: facts.model || firstNonEmptyText(payload.tag, payload.tag_name, facts.category),
    rows: lines.length ? readRows(payload) : tellFacts(facts, kind, expiresAt ? formatMoment(expiresAt) : ''),
    payload,
  }
}

const findValidity = (rows: readonly CardRow[]) => rows.find(({ label }) => /有效|截止/.test(label))?.value

function readOlderStatus(payload: Fields): SupplyCard['status'] {
  const isSet = (...names: string[]) => valuesOf(payload, ...names).some(value => readFlag(value))
  const text = firstNonEmptyText(...valuesOf(payload, 'status_text', 'status_name', 'state_text', 'status')).toLowerCase()
  if (isSet('is_closed') || /^(closed|disabled|offline)$|已关闭|已下架/.test(text)) return 'closed'
  return isSet('is_expired', 'expired') || /^(expired|invalid)$|已失效|已过期/.test(text) ? 'over' : 'open'
}

/** Who published it, which need not be who brought it into the group. */
function readPublisher(payload: Fields): Publisher {
  const publisher = recordOf(payload, 'publisher', 'publisher_info', 'owner', 'creator')
  const user = recordOf(payload, 'user', 'user_info', 'member', 'author')
  function first(...names: string[]) {
    for (const name of names) {
      const text = firstNonEmptyText(...valuesOf(publisher, name), ...valuesOf(payload, `publisher_${name}`), ...valuesOf(user, name))
      if (text) return text
    }
    return ''
  }
  return {
    id: firstSet(...[payload, publisher, user].flatMap(person => valuesOf(person, 'user_id', 'uid', 'uuid'))) ?? '',
    name: first('remark_name') || first('display_name') || first('name', 'nickname', 'nick_name', 'user_name', 'real_name'),
    publicName: first('nickname', 'nick_name', 'user_name', 'real_name', 'name'),
    avatar: first('avatar', 'avatar_url', 'user_avatar', 'head_img', 'headimgurl'),
  }
}

/** What a list says beside a card's payload is newer than the payload. */
const LISTED = ['card_id', 'entry_id', 'entry_revision', 'group_id', 'log_id', 'publish_kind', 'sent_at', 'edited_at', 'card_status', 'entry_status', 'expires_at', 'quote_count', 'has_quoted', 'user']

export function readListedCard(record: Fields) {
  const beside = LISTED.flatMap((name) => {
    const value = valuesOf(record, name).find(known => known != null && known !== '')
    return value === undefined ? [] : [[name, value] as const]
  })
  return readCard({ ...readLivePayload(record), ...Object.fromEntries(beside) })
}

const updates = new WeakMap<Fields, Fields | undefined>()

/**
 * The server tells a new state of a card in a frame, and in its answer to who has changed it; some wrap it once more.
 * Several listen to the same frame; it is read once.
 */
export function readUpdate(told: Fields) {
  if (!updates.has(told)) updates.set(told, findUpdate(told))
  return updates.get(told)
}

function findUpdate(told: Fields) {
  const update = isRecord(told.data) ? told.data : told
  const card = valuesOf(update, 'card', 'card_payload').find(Boolean)
  if (!card) return undefined
  const { group_id, log_id } = Object.fromEntries(['group_id', 'log_id'].map(name => [name, firstPresent(...valuesOf(update, name))]))
  const payload = readLivePayload(card)
  return { ...payload, group_id: group_id ?? payload.group_id, log_id: log_id ?? payload.log_id } as Fields
}

/** The card with what is new; the same card when the update is of another one, or isn't newer. */
export function updateCard(card: SupplyCard, update: Fields): SupplyCard {
  const { key } = identify(update)
  if (!card.isLive || !key || key !== card.key || revisionOf(update) <= card.revision) return card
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
