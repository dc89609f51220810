export interface UnreadCount {
  /** Unread chat messages. The next three are parts of this count, from users, merchants and the system, and aren't added to the total. */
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
  const otherCount = 'total_count' in patch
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

/** Returns the newer state, or nothing if the payload is unusable or older than `current`. */
export function readQuoteSnapshot(payload: unknown, current: SupplyQuoteSnapshot | null): SupplyQuoteSnapshot | undefined {
  if (payload === null || typeof payload !== 'object') return undefined
  const fields = payload as Record<string, never> // `never` fits the type of every field below
  // The server has two names for the count, and two for the version.
  const unreadCount = parseCount('total_unread_count' in fields ? fields.total_unread_count : fields.unread_count)
  const version = parseCount('snapshot_version' in fields ? fields.snapshot_version : fields.version)
  if (unreadCount === undefined || version === undefined) return undefined
  if (current && version < current.version) return undefined
  const base = current?.version === version ? current : undefined // the same version may come again with fewer fields
  return {
    unreadCount,
    version,
    readUpto: 'read_upto' in fields ? fields.read_upto : base?.readUpto || 0,
    lastNoticeId: 'last_notice_id' in fields ? fields.last_notice_id : base?.lastNoticeId || 0,
    sourceType: fields.source_type || base?.sourceType || '',
    postId: fields.post_id || base?.postId || '',
    cardId: fields.card_id || base?.cardId || '',
    entryId: fields.entry_id || base?.entryId || '',
    groupId: fields.group_id || base?.groupId || '',
  }
}
