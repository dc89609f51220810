import { firstPresent, firstSet, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import type { ChatSessionTab } from './targetTab'

/**
 * Which conversation a record belongs to. The record may be a row of the messages tab, a conversation as the server
 * lists it, or what a frame brought.
 */

/** 0 when the record belongs to no group. */
export const getChatListGroupId = (record: unknown) => firstSet(
  ...valuesOf(record, 'group_id'),
  ...valuesOf(recordOf(record, 'group'), 'group_id', 'id'),
  ...valuesOf(recordOf(record, 'item'), 'group_id'),
  ...valuesOf(recordOf(recordOf(record, 'item'), 'group'), 'group_id', 'id'),
) ?? 0

/** How far the conversation has come: the number of its last message, 0 when that isn't told. */
export function getGroupChatListLastLogId(record: unknown) {
  const item = isRecord(record) && isRecord(record.item) ? record.item : record
  const id = Number(firstSet(
    ...valuesOf(item, 'last_log_id', 'log_id', 'service_log_id'),
    ...valuesOf(recordOf(item, 'last'), 'log_id', 'service_log_id'),
  ))
  return Number.isFinite(id) && id > 0 ? id : 0
}

export const isGroupConversation = (record: Fields) =>
  record.isGroup === true || Number(record.chat_type) === 3 || record.chat_type === 'group' || getChatListGroupId(record) !== 0

export function getConversationType(record: Fields): Exclude<ChatSessionTab, 'all'> {
  if (isGroupConversation(record)) return 'group'
  if (Number(record.chat_type) === 2) return 'private'
  return record.merchant || firstPresent(record.mer_id) !== undefined ? 'merchant' : 'private'
}

/** One text for one conversation, such as "group:15"; empty when the record doesn't tell. */
export function buildChatSessionKey(record: Fields) {
  if (isGroupConversation(record)) {
    const groupId = getChatListGroupId(record)
    return groupId ? `group:${groupId}` : ''
  }
  const service = firstSet(record.service_user_id)
  if (service) return `service:${service}`
  const peer = firstSet(record.uuid, record.to_uuid, record.target_uuid)
  if (peer) return `uuid:${peer}`
  const merchant = firstPresent(record.mer_id)
  const user = firstSet(...valuesOf(record, 'uid', 'user_id'), ...valuesOf(record.user, 'uid')) ?? 0
  return merchant === undefined ? '' : `mer:${merchant}:uid:${user}`
}
