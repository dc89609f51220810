import type { ConversationRecord, MessageRecord } from '@/api/chats'
import type { ContactTag } from '@/api/contacts'
import type { GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { getLocalGroupRemarkUpdate } from '@/domain/groups/groupNameOverrides'
import type { GroupRemarkOverride } from '@/domain/groups/groupNameOverrides'
import { buildChatSessionKey, readConversationChat, readGroupInfo } from './chat'
import type { Chat, GroupInfo } from './chat'
import { formatChatMessagePreview } from './preview'
import { getGroupMessageSenderName, isOwnSide } from './sender'
import type { ChatSessionTab } from './targetTab'
import { getSortTime } from './time'

/** A conversation in the messages tab. The tab changes its rows in place. */
export interface ChatSessionRow {
  sessionKey: string
  /** Undefined when the record names no other side. */
  chat?: Chat
  tab: Exclude<ChatSessionTab, 'all'>
  name: string
  /** Empty without an avatar. The row then draws one. */
  avatar: string
  /** The last message as one line. */
  message: string
  lastMessage: Partial<MessageRecord>
  lastLogId: number
  unreadCount: number
  /** The user was mentioned. */
  atMe: boolean
  /** Time of the last activity in milliseconds; 0 when unknown. */
  sortTime: number
  /** The server's id for conversations other than groups. */
  service_user_id?: Id
  contactTags?: ContactTag[]

  group?: GroupInfo
  /** The user's role in the group; undefined when unknown. */
  role?: GroupRole
  /** Avatars of up to nine members, which make up the group's picture. */
  memberAvatars?: string[]
}

const MAX_TAGS = 5

const tabsByChatKind = { group: 'group', service: 'merchant', private: 'private', customer: 'private' } as const

export function readConversation(item: ConversationRecord, me: Id | null): ChatSessionRow {
  const { last = {}, contact_tags } = item
  const chat = readConversationChat(item)
  return {
    // Without an id, the conversation still needs a key of its own.
    sessionKey: buildChatSessionKey(item) || `message:${item.last_log_id}`,
    chat,
    tab: tabsByChatKind[chat?.kind ?? 'private'],
    message: formatLastMessage(last, chat, me),
    lastMessage: last,
    lastLogId: item.last_log_id ?? 0,
    unreadCount: item.num || 0,
    sortTime: getSortTime(item.last_time) || getSortTime(last.send_time),
    service_user_id: item.service_user_id || undefined,
    ...(chat?.kind === 'group' ? readGroupFields(item, chat.group_id) : readPartnerFields(item)),
    // Without tags in the record, the field is missing: an update then keeps the row's tags.
    ...(contact_tags && { contactTags: contact_tags.filter(({ tag_name }) => tag_name).slice(0, MAX_TAGS) }),
  }
}

/** The author is named only in groups. */
function formatLastMessage(message: MessageRecord, chat: Chat | undefined, me: Id | null) {
  if (chat?.kind !== 'group') return formatChatMessagePreview(message)
  return formatChatMessagePreview(message, {
    isGroup: true,
    isCurrentUser: isOwnSide(message, chat, me),
    senderName: getGroupMessageSenderName(message),
  })
}

function readGroupFields(item: ConversationRecord, groupId: number) {
  const info = readGroupInfo(item)
  // After a change on this phone, the server's list may still have the old remark.
  const groupRemark = getLocalGroupRemarkUpdate(groupId)?.groupRemark ?? info.groupRemark
  return {
    name: groupRemark || info.groupName || item.name || '群聊',
    avatar: item.group_avatar ?? '',
    memberAvatars: item.group_avatar_members?.slice(0, 9),
    atMe: item.at_me === 1, // unlike in other chats, the flag of the last message doesn't count
    group: { ...info, groupRemark },
    role: item.my_role,
  }
}

/** For a chat with a merchant or another user. */
const readPartnerFields = ({ merchant, user, at_me, last }: ConversationRecord) => ({
  name: merchant?.mer_name || user?.display_name || '',
  avatar: merchant?.mer_avatar || user?.avatar || '',
  atMe: (at_me ?? last?.at_me) === 1,
})

export const markRowAsRead = (row: ChatSessionRow) => Object.assign(row, { unreadCount: 0, atMe: false })

/** Returns a function that tells whether a row is this group's, for `find` and `filter`. */
export const belongsToGroup =
  (groupId: Id) =>
  ({ chat }: ChatSessionRow) =>
    chat?.kind === 'group' && String(chat.group_id) === String(groupId)

/** Applies the user's new remark for a group. An empty remark removes the previous one. */
export function handleGroupRemarkUpdated(rows: ChatSessionRow[], update: GroupRemarkOverride & { groupId: Id }) {
  const row = rows.find(belongsToGroup(update.groupId))
  if (!row?.group) return
  const { groupRemark } = update
  const groupName = update.groupName || row.group.groupName
  row.group = { ...row.group, groupRemark, groupName }
  row.name = groupRemark || groupName || '群聊'
}
