import type { GroupRecord } from '@/api/groups'
import { buildUrl } from '@/platform/pages/address'

/** Which chat a banner speaks of, as far as its message told. */
export interface GroupChat {
  group_id: number
  group_number: string
  group_name: string
  group_remark: string
  member_count: number
}

export interface DirectChat {
  /** "0" for a merchant's customer service. */
  uuid: string | number
  uid: string | number
  mer_id: number
  service_user_id: number
}

const chatUrl = (query: Parameters<typeof buildUrl>[1]) => buildUrl('/pages/chat/customer_list/chat', query)

const toText = (value: unknown) => value == null ? '' : String(value).trim()
const toInteger = (value: unknown) => Number.parseInt(String(value), 10) || 0
/** Ids arrive as 0 or "0" where there is none. */
const toId = (value: unknown) => toText(value) === '0' ? '' : toText(value)

/** What the server knows of the group counts more than what the banner says. Empty when neither names it. */
export function buildGroupChatUrl(chat: GroupChat, known?: Partial<GroupRecord>) {
  const groupId = toInteger(known?.group_id) || toInteger(chat.group_id)
  const groupNumber = toText(known?.group_number) || toText(chat.group_number)
  if (!groupId && !groupNumber) return ''
  return chatUrl({
    isGroup: 1,
    groupId: groupId || undefined,
    groupNumber: groupNumber || undefined,
    groupName: toText(known?.group_name) || toText(chat.group_name) || undefined,
    groupRemark: toText(known?.member_info?.group_remark ?? known?.group_remark) || toText(chat.group_remark) || undefined,
    memberCount: toInteger(known?.member_count) || toInteger(chat.member_count) || undefined,
  })
}

/** A chat with one person, or with a merchant. Empty when it is neither. */
export function buildDirectChatUrl(chat: DirectChat) {
  const uuid = toId(chat.uuid)
  const uid = toId(chat.uid)
  const merchant = toInteger(chat.mer_id)
  const service_user_id = toInteger(chat.service_user_id) || undefined

  let query = {}
  if (toText(chat.uuid) === '0') query = { mer_id: merchant, userId: (merchant > 0 && uid) || undefined }
  else if (merchant > 0) query = uid ? { userId: uid, mer_id: merchant } : {}
  else if (uuid || uid) query = { uuid: uuid || uid, uid: uid || uuid }
  return service_user_id || Object.keys(query).length ? chatUrl({ ...query, service_user_id }) : ''
}

export const buildNotifiedChatUrl = (chat: { groupId: number } | { senderUid: string }) => 'groupId' in chat
  ? chatUrl({ isGroup: 1, groupId: chat.groupId })
  : chatUrl({ uuid: chat.senderUid, uid: chat.senderUid })
