import type { MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'

/** The chat that a message belongs to, from the viewpoint of user `me`. Undefined when the message doesn't say. `chat_type` 2 is a private chat, 3 a group. */
export function chatOfMessage({ chat_type, group_id, group_number, uuid, uid, mer_id, sender_uid, user }: MessageFrame, me: Id | null): Chat | undefined {
  if (Number(group_id) || group_number) return { kind: 'group', group_id: Number(group_id) || 0 } // 0: only the group's public number is known
  if (chat_type === 3) return undefined

  const isOther = (id?: Id) => Boolean(Number(id)) && String(id) !== String(me)
  // Private chats have no merchant. `uuid` is the recipient, and the other ids are the author's.
  if (chat_type === 2 || (Number(uuid) && !Number(mer_id))) {
    const otherUserId = [uuid, sender_uid, user?.uid, uid].find(isOther)
    return otherUserId === undefined ? undefined : { kind: 'private', uuid: otherUserId }
  }
  if (mer_id === undefined && uuid === undefined) return undefined
  // The rest is customer service: a merchant's, or the company's own, whose messages have the `mer_id` 0, or no `mer_id` and the `uuid` 0.
  // For an agent, the chat is with the customer, and for a customer with the service.
  const customerId = uid ?? user?.uid
  return isOther(customerId) ? { kind: 'customer', uid: customerId!, mer_id: mer_id || 0 } : { kind: 'service', mer_id: mer_id || 0 }
}
