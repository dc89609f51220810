import { firstPresent, firstSet } from '@/domain/fields'
import type { Chat } from '@/domain/messages/chatFrames'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import type { ChatTarget } from '@/domain/messages/openChat'

/** Whom the conversation is with; nothing when the row names nobody to talk with. */
export function readChatTarget(row: ChatSessionRow): ChatTarget | undefined {
  if (row.isGroup) {
    const { groupId, groupNumber, groupName, name, groupRemark, groupMembers: memberCount } = row
    return { kind: 'group', groupId, groupNumber, groupName: groupName || name, groupRemark, memberCount }
  }
  const service_user_id = firstSet(row.service_user_id)
  if (Number(row.chat_type) !== 2) {
    const mer_id = firstPresent(row.mer_id)
    if (mer_id !== undefined) return { kind: 'service', mer_id, service_user_id }
    // The person answers for the company itself, which is merchant 0.
    if (row.mer_id === '' && row.userId) return { kind: 'customer', userId: row.userId, mer_id: 0, service_user_id }
  }
  const uuid = firstSet(row.uuid, row.uid)
  return uuid === undefined ? undefined : { kind: 'private', uuid, service_user_id }
}

/** The same conversation as its room calls it. */
export function readChat(row: ChatSessionRow): Chat | undefined {
  const target = readChatTarget(row)
  switch (target?.kind) {
    case 'group': return { kind: 'group', group_id: Number(target.groupId) }
    case 'private': return { kind: 'private', uuid: target.uuid }
    case 'service': return { kind: 'service', mer_id: target.mer_id }
    case 'customer': return { kind: 'customer', uid: target.userId, mer_id: target.mer_id }
  }
  return undefined
}
