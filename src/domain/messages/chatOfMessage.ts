import type { MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'

/**
 * The chat that a message belongs to, from the viewpoint of user `me`. Undefined when the message doesn't say.
 * `chat_type` 2 is a private chat, 3 a group.
 */
export function chatOfMessage(message: MessageFrame, me: Id | null): Chat | undefined {
  const { chat_type, group_number, uuid, mer_id } = message
  const groupId = Number(message.group_id) || 0
  if (groupId || group_number) return { kind: 'group', group_id: groupId } // 0: only the group's public number is known
  if (chat_type === 3) return undefined

  const isPrivate = chat_type === 2 || (Number(uuid) && !Number(mer_id)) // private chats have no merchant
  if (isPrivate) return findPrivateChat(message, me)
  // The company's own customer service has the `mer_id` 0, or no `mer_id` and the `uuid` 0.
  const isService = mer_id !== undefined || uuid !== undefined
  return isService ? getServiceChat(message, me) : undefined
}

const isOtherUser = (id: Id | undefined, me: Id | null): id is Id => Boolean(Number(id)) && String(id) !== String(me)

/** `uuid` is the recipient, and the other ids are the author's. */
function findPrivateChat({ uuid, sender_uid, user, uid }: MessageFrame, me: Id | null): Chat | undefined {
  const otherUserId = [uuid, sender_uid, user?.uid, uid].find(id => isOtherUser(id, me))
  return otherUserId === undefined ? undefined : { kind: 'private', uuid: otherUserId }
}

/** For an agent, the chat is with the customer, and for a customer with the service. */
function getServiceChat({ mer_id, uid, user }: MessageFrame, me: Id | null): Chat {
  const merchantId = mer_id || 0
  const customerId = uid ?? user?.uid
  return isOtherUser(customerId, me)
    ? { kind: 'customer', uid: customerId, mer_id: merchantId }
    : { kind: 'service', mer_id: merchantId }
}
