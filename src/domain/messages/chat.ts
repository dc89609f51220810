import type { ChatIds, ConversationRecord, GroupSummary } from '@/api/chats'
import type { Fields, Id } from '@/api/parameters'

/**
 * Who talks with whom. The ids are called as the server calls them, because they go into every frame:
 * a group, another person, a merchant's service, or a customer whom the person serves for a merchant.
 * Merchant 0 is the company itself; a group of which only the public number is known has the id 0.
 */
export type Chat =
  | { kind: 'group', group_id: number }
  | { kind: 'private', uuid: Id }
  | { kind: 'service', mer_id: Id }
  | { kind: 'customer', uid: Id, mer_id: Id }

/** One text for one chat. The phone keeps drafts under it. */
export const keyOf = (chat: Chat) => JSON.stringify(Object.values(chat).map(String))

/** 0 for what is no group, and for one whose number isn't known yet. */
export const groupIdOf = (chat?: Chat) => chat?.kind === 'group' ? chat.group_id : 0

export const isSameChat = (one: Chat | undefined, other: Chat) => one !== undefined && keyOf(one) === keyOf(other)

/** Nobody has the number 0. */
const isSomebody = (id?: Id): id is Id => id !== undefined && id !== '' && Number(id) !== 0

interface MessageIds extends ChatIds {
  chat_type?: unknown
  sender_uid?: unknown
  user?: Fields
}

/** The chat that a message belongs to, as `me` sees it, whoever wrote it. Nothing when the message names nobody. */
export function readChat({ chat_type, group_id, uuid, uid, mer_id, sender_uid, user }: MessageIds, me: Id | null): Chat | undefined {
  if (chat_type === 'group' || group_id) return { kind: 'group', group_id: Number(group_id) || 0 }

  const isOther = (id: Id) => String(id) !== String(me)
  const people = [uid, user?.uid as Id | undefined].filter(isSomebody)
  if (isSomebody(uuid) ? !Number(mer_id) : mer_id === undefined && people.some(isOther)) {
    const other = [uuid, sender_uid as Id | undefined, ...people].filter(isSomebody).find(isOther)
    return other === undefined ? undefined : { kind: 'private', uuid: other }
  }
  const [customer] = people
  if (customer !== undefined && isOther(customer)) return { kind: 'customer', uid: customer, mer_id: mer_id || 0 }
  return mer_id === undefined && customer === undefined ? undefined : { kind: 'service', mer_id: mer_id || 0 }
}

/** The same for a conversation of the list. Whoever a merchant's conversation names besides, it is the person's own. */
export function readConversationChat({ chat_type, group_id, mer_id, uuid, uid, user }: ConversationRecord): Chat | undefined {
  if (chat_type === 3 || group_id) return { kind: 'group', group_id: Number(group_id) || 0 }
  const other = [uuid, uid, user?.uid].find(isSomebody)
  if (mer_id !== undefined && mer_id !== '' && !(chat_type === 2 && other)) return { kind: 'service', mer_id }
  if (other === undefined) return undefined
  return mer_id === '' && chat_type !== 2 ? { kind: 'customer', uid: other, mer_id: 0 } : { kind: 'private', uuid: other }
}

/** What a record tells of its group, with the names that the room's address has for it. */
export interface KnownGroup {
  groupNumber: string
  groupName: string
  /** What the person calls the group. */
  groupRemark: string
  memberCount: number | null
}

/** From a conversation of the list, or from a message. */
export const readKnownGroup = ({ group_number, group_name, group_remark, member_count }: GroupSummary): KnownGroup => ({
  groupNumber: group_number ?? '',
  groupName: group_name?.trim() ?? '',
  groupRemark: group_remark?.trim() ?? '',
  memberCount: member_count ?? null,
})

/** 0 when the record belongs to no group. */
export const getChatListGroupId = ({ group_id }: { group_id?: unknown }) => (group_id as Id | undefined) || 0

/** One text for one conversation, such as "group:15"; empty when the record doesn't tell. */
export function buildChatSessionKey({ chat_type, group_id, service_user_id, uuid, mer_id, uid, user }: MessageIds | ConversationRecord) {
  if (group_id) return `group:${group_id}`
  if (chat_type === 3) return ''
  if (isSomebody(service_user_id)) return `service:${service_user_id}`
  if (isSomebody(uuid)) return `uuid:${uuid}`
  return mer_id === undefined || mer_id === '' ? '' : `mer:${mer_id}:uid:${uid || user?.uid || 0}`
}
