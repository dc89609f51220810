import type { ConversationRecord, GroupSummary } from '@/api/chats'
import type { Id } from '@/api/parameters'

/**
 * The other side of a conversation: a group, another user, a merchant's customer service, or a customer whom the user
 * serves for a merchant. The ids have the server's names, because they are part of every frame. Merchant 0 is the
 * company itself. `uuid` is the other user's id. A group has the id 0 while only its public number is known.
 */
export type Chat =
  | { kind: 'group'; group_id: number }
  | { kind: 'private'; uuid: Id }
  | { kind: 'service'; mer_id: Id }
  | { kind: 'customer'; uid: Id; mer_id: Id }

function getIds(chat: Chat) {
  switch (chat.kind) {
    case 'group':
      return [chat.group_id]
    case 'private':
      return [chat.uuid]
    case 'service':
      return [chat.mer_id]
    case 'customer':
      return [chat.uid, chat.mer_id]
  }
}

/** Identifies a chat, such as `["group","15"]`. Phones store drafts under this key, so it keeps its form. */
export const getChatKey = (chat: Chat) => JSON.stringify([chat.kind, ...getIds(chat).map(String)])

/** 0 for other chats, and for groups whose id isn't known yet. */
export const getGroupId = (chat?: Chat) => (chat?.kind === 'group' ? chat.group_id : 0)

export const isSameChat = (one: Chat | undefined, other: Chat) =>
  one !== undefined && getChatKey(one) === getChatKey(other)

/** 0 is not a user's id. */
const isUserId = (id?: Id): id is Id => id !== undefined && id !== '' && Number(id) !== 0

/**
 * The chat of a conversation in the list. `chat_type` 2 is a private chat, 3 a group. Otherwise a record with a
 * merchant is a chat with its customer service, whatever other ids it has.
 */
export function readConversationChat({
  chat_type,
  group_id,
  mer_id,
  uuid,
  uid,
  user,
}: ConversationRecord): Chat | undefined {
  if (chat_type === 3 || group_id) return { kind: 'group', group_id: Number(group_id) || 0 }
  const otherUserId = [uuid, uid, user?.uid].find(isUserId)
  if (mer_id !== undefined && mer_id !== '' && !(chat_type === 2 && otherUserId)) return { kind: 'service', mer_id }
  if (otherUserId === undefined) return undefined
  const isCustomer = mer_id === '' && chat_type !== 2 // empty, not missing: the user serves them for the company
  return isCustomer ? { kind: 'customer', uid: otherUserId, mer_id: 0 } : { kind: 'private', uuid: otherUserId }
}

/** Information about a group, named as in the room's address. */
export interface GroupInfo {
  groupNumber: string
  groupName: string
  /** The name that the user has given the group (备注). */
  groupRemark: string
  memberCount: number | null
}

export const readGroupInfo = ({ group_number, group_name, group_remark, member_count }: GroupSummary): GroupInfo => ({
  groupNumber: group_number ?? '',
  groupName: group_name?.trim() ?? '',
  groupRemark: group_remark?.trim() ?? '',
  memberCount: member_count ?? null,
})

/** 0 when the record isn't about a group. */
export const getChatListGroupId = ({ group_id }: { group_id?: unknown }) => (group_id as Id | undefined) || 0

/**
 * Key of a row in the list of conversations, such as "group:15"; empty when the record has no id. `service_user_id` is
 * the id of any conversation except groups.
 */
export function buildChatSessionKey({
  chat_type,
  group_id,
  service_user_id,
  uuid,
  mer_id,
  uid,
  user,
}: ConversationRecord) {
  if (group_id) return `group:${group_id}`
  if (chat_type === 3) return ''
  if (isUserId(service_user_id)) return `service:${service_user_id}`
  if (isUserId(uuid)) return `uuid:${uuid}`
  return mer_id === undefined || mer_id === '' ? '' : `mer:${mer_id}:uid:${uid || user?.uid || 0}`
}
