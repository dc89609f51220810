import type { GroupRecord } from '@/api/groups'
import { buildUrl } from '@/platform/pages/address'
import type { ChatBannerTarget } from '@/realtime/banner/bannerTarget'
import type { PushDestination } from '@/realtime/push/payload'

export type GroupTarget = Extract<ChatBannerTarget, { type: 'chat.group' }>
export type PrivateTarget = Extract<ChatBannerTarget, { type: 'chat.private' }>

const chatUrl = (query: Parameters<typeof buildUrl>[1]) => buildUrl('/pages/chat/customer_list/chat', query)

/** What the server knows of the group counts more than what its message told. Empty when neither names the group. */
export function buildGroupChatUrl(target: GroupTarget, known: Partial<GroupRecord> = {}) {
  const groupId = Number(known.group_id) || target.group_id || undefined
  const groupNumber = known.group_number || target.group_number || undefined
  if (!groupId && !groupNumber) return ''
  return chatUrl({
    isGroup: 1,
    groupId,
    groupNumber,
    groupName: known.group_name || target.group_name || undefined,
    groupRemark: (known.member_info?.group_remark ?? known.group_remark) || target.group_remark || undefined,
    memberCount: Number(known.member_count) || target.member_count || undefined,
  })
}

/** A chat with one person, or with a merchant's customer service. Empty when it is neither. */
export function buildPrivateChatUrl(target: PrivateTarget) {
  const { mer_id } = target
  const isService = String(target.uuid) === '0'
  const uuid = idOf(target.uuid)
  const uid = idOf(target.uid)

  let query = {}
  if (isService) query = { mer_id, userId: mer_id > 0 ? uid : undefined }
  else if (mer_id > 0) query = uid ? { userId: uid, mer_id } : {}
  else if (uuid ?? uid) query = { uuid: uuid ?? uid, uid: uid ?? uuid }
  if (target.service_user_id > 0) query = { ...query, service_user_id: target.service_user_id }
  return Object.keys(query).length ? chatUrl(query) : ''
}

/** Ids arrive as 0, "0" or an empty text where there is none. */
const idOf = (value: string | number) => ['', '0'].includes(String(value).trim()) ? undefined : String(value).trim()

export const buildNotifiedChatUrl = (chat: PushDestination) => chat.kind === 'chat.group'
  ? chatUrl({ isGroup: 1, groupId: chat.groupId })
  : chatUrl({ uuid: chat.senderUid, uid: chat.senderUid })
