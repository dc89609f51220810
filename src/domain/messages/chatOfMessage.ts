import type { MessageFrame } from '@/api/frames'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'

/** The chat that a message belongs to, from the viewpoint of user `me`. Undefined when the message doesn't say. */
export function chatOfMessage({ chat_type, group_id, group_number, uuid, uid, mer_id, sender_uid, user }: MessageFrame, me: Id | null): Chat | undefined {
  if (Number(group_id) || group_number) return { kind: 'group', group_id: Number(group_id) || 0 }
  if (chat_type === 3) return undefined

  const isOther = (id?: Id) => Boolean(Number(id)) && String(id) !== String(me)
  if (chat_type === 2 || (Number(uuid) && !Number(mer_id))) {
    const otherUserId = [uuid, sender_uid, user?.uid, uid].find(isOther)
    return otherUserId === undefined ? undefined : { kind: 'private', uuid: otherUserId }
  }
  // The company's own customer service may have no id. The message then has no recipient.
  if (mer_id === undefined && uuid === undefined) return undefined
  const customer = uid ?? user?.uid
  return isOther(customer) ? { kind: 'customer', uid: customer!, mer_id: mer_id || 0 } : { kind: 'service', mer_id: mer_id || 0 }
}
