import { firstNonEmptyText, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/** The page from which a private chat was opened. The other user sees it. */
export type PrivateChatSource = { type: 'user_profile' } | { type: 'group_profile'; group_id: number }

/** Undefined for an invalid id. */
export function createGroupProfileChatSource(groupId: unknown): PrivateChatSource | undefined {
  const group_id = /^\d+$/.test(firstNonEmptyText(groupId)) ? Number(groupId) : 0
  return Number.isSafeInteger(group_id) && group_id > 0 ? { type: 'group_profile', group_id } : undefined
}

/**
 * Reads the source from an address, or from a record whose `chat_source` is a whole `PrivateChatSource`. With
 * `fallback`, an unknown source counts as a user's profile.
 */
export function resolvePrivateChatSource(query: Fields, fallback = false): PrivateChatSource | undefined {
  const sourceRecord = isRecord(query.chat_source) ? query.chat_source : undefined
  const type = firstNonEmptyText(sourceRecord ? sourceRecord.type : query.chat_source)
  const source =
    type === 'group_profile'
      ? createGroupProfileChatSource(sourceRecord?.group_id || query.source_group_id || query.group_id)
      : undefined
  return source ?? (fallback || type === 'user_profile' ? { type: 'user_profile' } : undefined)
}

/** Query for the address of a private chat or a user's profile. */
export const getChatSourceQuery = (source?: PrivateChatSource) => ({
  chat_source: source?.type,
  source_group_id: source?.type === 'group_profile' ? source.group_id : undefined,
})
