import type { GroupRecord } from '@/api/groups'
import { buildChatUrl } from '@/domain/messages/openChat'
import type { ChatBannerTarget } from '@/realtime/banner/bannerTarget'
import type { PushDestination } from '@/realtime/push/payload'

export type GroupTarget = Extract<ChatBannerTarget, { type: 'chat.group' }>
type PrivateTarget = Extract<ChatBannerTarget, { type: 'chat.private' }>

/** What the server knows of the group counts more than what its message told. Empty when neither names the group. */
export function buildGroupChatUrl(target: GroupTarget, known: Partial<GroupRecord> = {}) {
  const groupId = Number(known.group_id) || target.group_id
  const groupNumber = known.group_number || target.group_number
  if (!groupId && !groupNumber) return ''
  return buildChatUrl({
    kind: 'group',
    groupId,
    groupNumber,
    groupName: known.group_name || target.group_name,
    groupRemark: (known.member_info?.group_remark ?? known.group_remark) || target.group_remark,
    memberCount: Number(known.member_count) || target.member_count,
  })
}

/** A chat with one person, or with a merchant's customer service. Empty when it is neither. */
export function buildPrivateChatUrl({ mer_id, service_user_id, ...told }: PrivateTarget) {
  const uuid = idOf(told.uuid)
  const uid = idOf(told.uid)
  if (String(told.uuid) === '0') return buildChatUrl({ kind: 'service', mer_id, service_user_id }, { userId: mer_id > 0 ? uid : undefined })
  if (mer_id > 0) return uid ? buildChatUrl({ kind: 'customer', userId: uid, mer_id, service_user_id }) : ''
  const other = uuid ?? uid
  return other ? buildChatUrl({ kind: 'private', uuid: other, service_user_id }, { uid: uid ?? other }) : ''
}

/** Ids arrive as 0, "0" or an empty text where there is none. */
const idOf = (value: string | number) => ['', '0'].includes(String(value).trim()) ? undefined : String(value).trim()

export const buildNotifiedChatUrl = (chat: PushDestination) => chat.kind === 'chat.group'
  ? buildChatUrl({ kind: 'group', groupId: chat.groupId })
  : buildChatUrl({ kind: 'private', uuid: chat.senderUid }, { uid: chat.senderUid })
