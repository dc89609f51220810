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
  const { last, last_time, merchant, user } = item
  const chat = readConversationChat(item)
  const isGroup = chat?.kind === 'group'
  const row: ChatSessionRow = {
    sessionKey: buildChatSessionKey(item) || `message:${item.last_log_id}`, // without an id, the conversation still needs a key of its own
    chat,
    tab: tabsByChatKind[chat?.kind ?? 'private'],
    name: (isGroup ? item.name : merchant?.mer_name || user?.display_name) ?? '',
    avatar: (isGroup ? item.group_avatar : merchant?.mer_avatar || user?.avatar) ?? '',
    message: last // only a group's preview names the author
      ? formatChatMessagePreview(last, { isGroup, isCurrentUser: isGroup && isOwnSide(last, chat, me), senderName: getGroupMessageSenderName(last) })
      : '暂无消息',
    lastMessage: last ?? {},
    lastLogId: item.last_log_id ?? 0,
    unreadCount: item.num || 0,
    atMe: (item.at_me ?? (isGroup ? undefined : last?.at_me)) === 1, // in a group, the flag of the last message doesn't count
    sortTime: getSortTime(last_time) || getSortTime(last?.send_time),
    service_user_id: item.service_user_id || undefined,
    ...item.contact_tags && { contactTags: item.contact_tags.filter(({ tag_name }) => tag_name).slice(0, MAX_TAGS) },
    ...isGroup && { group: readGroupInfo(item), role: item.my_role, memberAvatars: item.group_avatar_members?.slice(0, 9) },
  }
  if (isGroup) {
    const newRemark = getLocalGroupRemarkUpdate(chat.group_id)?.groupRemark // the server's list may still have the old one
    applyGroupRemarkToChatListItem(row, { groupName: row.group!.groupName, groupRemark: newRemark ?? row.group!.groupRemark })
  }
  return row
}

export const markRowAsRead = (row: ChatSessionRow) => Object.assign(row, { unreadCount: 0, atMe: false })

/** Returns a function that tells whether a row is this group's, for `find` and `filter`. */
export const belongsToGroup = (groupId: Id) => ({ chat }: ChatSessionRow) => chat?.kind === 'group' && String(chat.group_id) === String(groupId)

/** Applies the user's remark for the group. An empty remark removes the previous one. */
function applyGroupRemarkToChatListItem(row: ChatSessionRow, { groupRemark, groupName }: GroupRemarkOverride) {
  if (!row.group) return
  row.group = { ...row.group, groupRemark, groupName: groupName || row.group.groupName }
  row.name = groupRemark || row.group.groupName || row.name || '群聊'
}

export function handleGroupRemarkUpdated(rows: ChatSessionRow[], { groupId, ...override }: GroupRemarkOverride & { groupId: Id }) {
  const row = rows.find(belongsToGroup(groupId))
  if (row) applyGroupRemarkToChatListItem(row, override)
}
