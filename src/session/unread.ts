export interface UnreadCount {
  /**
   * Unread chat messages. The next three are parts of this count, from users, merchants and the system, and aren't
   * added to the total.
   */
  socket_count: number
  socket_count_user: number
  socket_count_mer: number
  socket_count_sys: number
  /** Likes, comments and other reactions. */
  interactive_count: number
  /** Received quotes that the user hasn't opened. */
  supply_quote_count: number
  /** The number on the badge, received quotes included. */
  total_count: number
}

export const createEmptyUnreadCount = (): UnreadCount => ({
  socket_count: 0,
  socket_count_user: 0,
  socket_count_mer: 0,
  socket_count_sys: 0,
  interactive_count: 0,
  supply_quote_count: 0,
  total_count: 0,
})

/** The server's last count of unread received quotes, and the card with the latest one. */
export interface SupplyQuoteSnapshot {
  unreadCount: number
  /** Never decreases. */
  version: number
  readUpto: unknown
  lastNoticeId: unknown
  /** `legacy`: the card is found by `postId`. `v2`: by `cardId` and `entryId`. */
  sourceType: string
  postId: string | number
  cardId: string | number
  entryId: string | number
  groupId: string | number
}

export const toNumber = (value: unknown) => Number(value) || 0

/** A `total_count` in `patch` doesn't include the received quotes yet. */
export function mergeUnread(old: UnreadCount, patch: Partial<UnreadCount>): UnreadCount {
  const merged = { ...old, ...patch }
  const quotes = toNumber(merged.supply_quote_count)
  const otherCount =
    'total_count' in patch
      ? toNumber(patch.total_count)
      : toNumber(merged.interactive_count) + toNumber(merged.socket_count)
  return { ...merged, total_count: otherCount + quotes }
}

export function removeQuotes(old: UnreadCount): UnreadCount {
  const total = Math.max(0, toNumber(old.total_count) - toNumber(old.supply_quote_count))
  return { ...old, supply_quote_count: 0, total_count: total }
}

/** Accepts whole numbers from 0, also as text. */
export function parseCount(value: unknown) {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return undefined
  const count = Number(value)
  return Number.isSafeInteger(count) && count >= 0 ? count : undefined
}

/** A snapshot as the server writes it, with two names for the count and two for the version. */
interface SnapshotRecord extends Record<string, unknown> {
  source_type?: string
  post_id?: string | number
  card_id?: string | number
  entry_id?: string | number
  group_id?: string | number
}

/** Reads which card has the latest quote. Fields that the record leaves out stay as in `previous`. */
const readCard = (record: SnapshotRecord, previous: Partial<SupplyQuoteSnapshot>) => ({
  sourceType: record.source_type || previous.sourceType || '',
  postId: record.post_id || previous.postId || '',
  cardId: record.card_id || previous.cardId || '',
  entryId: record.entry_id || previous.entryId || '',
  groupId: record.group_id || previous.groupId || '',
})

/** Returns the newer state, or nothing if the payload is unusable or older than `current`. */
export function readQuoteSnapshot(
  payload: unknown,
  current: SupplyQuoteSnapshot | null,
): SupplyQuoteSnapshot | undefined {
  const record = Object(payload) as SnapshotRecord // without fields if the payload is a text or nothing
  const unreadCount = parseCount('total_unread_count' in record ? record.total_unread_count : record.unread_count)
  const version = parseCount('snapshot_version' in record ? record.snapshot_version : record.version)
  if (unreadCount === undefined || version === undefined) return undefined
  if (current && version < current.version) return undefined
  // The same version may come again with fewer fields.
  const previous: Partial<SupplyQuoteSnapshot> = current?.version === version ? current : {}
  return {
    unreadCount,
    version,
    readUpto: 'read_upto' in record ? record.read_upto : previous.readUpto || 0,
    lastNoticeId: 'last_notice_id' in record ? record.last_notice_id : previous.lastNoticeId || 0,
    ...readCard(record, previous),
  }
}
