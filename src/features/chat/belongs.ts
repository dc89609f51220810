import type { Chat } from '@/domain/messages/chatFrames'
import { firstSet, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

type Id = string | number

const isSame = (one: unknown, other: unknown) => String(one || 0) === String(other || 0)

/**
 * Whether a message that has just arrived belongs to the open conversation. `conversationId` is the server's number
 * for a conversation that is no group, 0 while it isn't known.
 */
export function belongsTo(message: Fields, chat: Chat, conversationId: number, me: Id) {
  const groupId = firstSet(...valuesOf(message, 'group_id'))
  if (chat.kind === 'group') return groupId !== undefined && isSame(groupId, chat.group_id)
  if (groupId || message.chat_type === 'group') return false
  if (conversationId && firstSet(message.service_user_id)) return isSame(message.service_user_id, conversationId)

  // `uuid` names who gets a message between two people; with a merchant, `uid` names the customer.
  const isPrivate = firstSet(message.uuid) !== undefined && !firstSet(message.mer_id)
  if (chat.kind === 'private') return isPrivate && (isSame(message.uuid, chat.uuid) || isSame(senderOf(message), chat.uuid))
  const customer = chat.kind === 'customer' ? chat.uid : me
  return !isPrivate && isSame(message.mer_id, chat.mer_id)
    && isSame(firstSet(message.uid) ?? (chat.kind === 'service' ? me : 0), customer)
}

const senderOf = (message: Fields) => firstSet(...valuesOf(message, 'sender_uid'), ...valuesOf(message.user, 'uid', 'uuid'))
