import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { firstPresent, firstSet } from '@/domain/messages/fields'
import type { QueryOf } from '@/platform/pages'

type ChatQuery = QueryOf<'/pages/chat/customer_list/chat'>

/** What the chat room is told about the conversation; nothing when the row names nobody to talk with. */
export function buildChatQuery(row: ChatSessionRow): ChatQuery | undefined {
  if (row.isGroup) {
    return {
      isGroup: 1,
      groupName: row.groupName || row.name,
      groupId: row.groupId || undefined,
      groupNumber: row.groupNumber || undefined,
      memberCount: row.groupMembers || undefined,
      groupRemark: row.groupRemark || undefined,
    }
  }
  const service_user_id = firstSet(row.service_user_id)
  const peer = firstSet(row.uuid, row.uid)
  if (Number(row.chat_type) !== 2) {
    const merchant = firstPresent(row.mer_id)
    if (merchant !== undefined) return { mer_id: merchant, service_user_id }
    if (row.mer_id === '' && row.userId) return { userId: row.userId, mer_id: '', service_user_id }
  }
  return peer === undefined ? undefined : { uid: peer, uuid: peer, service_user_id }
}
