import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstPresent, firstSet, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { normalizeAvatarMembers } from '@/domain/groups/group'
import { getLocalGroupRemarkUpdate } from '@/domain/groups/ownNames'
import type { GroupRemarkOverride } from '@/domain/groups/ownNames'
import { buildChatSessionKey, getConversationType, getGroupChatListLastLogId, ownMembership, readChat, readKnownGroup } from './chat'
import type { Chat, KnownGroup } from './chat'
import { formatChatMessagePreview } from './preview'
import { getGroupMessageSenderName, isOwnSide } from './sender'
import type { ChatSessionTab } from './targetTab'
import { formatMessageTime, getSortTime } from './time'

/** A conversation as the messages tab lists it. The tab changes its rows in place. */
export interface ChatSessionRow {
  sessionKey: string
  /** Missing when the server names nobody to talk with. */
  chat?: Chat
  tab: Exclude<ChatSessionTab, 'all'>
  name: string
  /** Empty where there is none; the picture is up to the view then. */
  avatar: string
  /** The last message in one line. */
  message: string
  lastMessage: Fields
  lastLogId: number
  unreadCount: number
  /** Somebody mentioned the person. */
  atMe: boolean
  /** As the server has it: see `timeOf`. */
  lastTime: unknown
  sortTime: number
  /** By this the server knows a conversation that is no group. */
  service_user_id?: Id
  contactTags?: ContactTag[]

  group?: KnownGroup
  /** owner, admin or member; empty when the record doesn't tell. */
  role?: string
  /** Members' pictures, which stand for the group. */
  faces?: string[]
}

interface ContactTag {
  tag_id?: Id
  tag_name: string
}

const MOST_TAGS = 5

/** Anything but a list of conversations gives no rows. */
export const convertServiceListToChatList = (list: unknown, currentUid: Id | null) =>
  Array.isArray(list) ? list.filter(isRecord).map(item => toRow(item, currentUid)) : []

function toRow(item: Fields, me: Id | null): ChatSessionRow {
  const chat = readChat(item, me)
  const isGroup = chat?.kind === 'group'
  const last = recordOf(item, 'last')
  const [group, merchant, user] = [recordOf(item, 'group'), recordOf(item, 'merchant'), recordOf(item, 'user')]
  const row: ChatSessionRow = {
    sessionKey: buildChatSessionKey(item),
    chat,
    tab: getConversationType(item),
    name: firstNonEmptyText(...isGroup ? [item.name] : [merchant.mer_name, user.display_name, user.nickname]),
    avatar: firstNonEmptyText(...isGroup ? [group.group_avatar] : [merchant.mer_avatar, user.user_avatar, user.avatar]),
    message: isRecord(item.last)
      ? formatChatMessagePreview(last, { isGroup, isCurrentUser: isGroup && isOwnSide(last, chat, me), senderName: getGroupMessageSenderName(last) })
      : '暂无消息',
    lastMessage: last,
    lastLogId: getGroupChatListLastLogId(item),
    unreadCount: Number(firstPresent(item.num, item.service_unread, item.user_unread, item.unread)) || 0,
    atMe: isMentioned(item, isGroup ? {} : last),
    lastTime: item.last_time,
    sortTime: getSortTime(item.last_time) || getSortTime(last.send_time),
    service_user_id: firstSet(item.service_user_id),
    ...Array.isArray(item.contact_tags) && { contactTags: readTags(item.contact_tags) },
    ...isGroup && { group: readKnownGroup(item), role: readRole(item), faces: normalizeAvatarMembers(group) },
  }
  if (isGroup) applyGroupRemarkToChatListItem(row, getLocalGroupRemarkUpdate(chat.group_id) ?? row.group!)
  return row
}

const readRole = (item: Fields) => firstNonEmptyText(
  ...valuesOf(item, 'my_role'),
  ownMembership(item)?.role,
  ...valuesOf(item, 'member_role'),
  ...valuesOf(item.group, 'member_role'),
)

/** The first flag that says anything decides. */
const isMentioned = (item: Fields, last: Fields) =>
  [...valuesOf(item, 'at_me', 'at_me_flag'), ...valuesOf(last, 'at_me')].map(readFlag).find(flag => flag !== undefined) === true

/** Read when it is shown: at midnight, "today" is another day. */
export function timeOf({ lastTime, lastMessage }: ChatSessionRow) {
  const time = firstPresent(lastTime, lastMessage.send_time)
  return time === undefined ? firstNonEmptyText(lastMessage.send_date) : formatMessageTime(time)
}

const readTags = (tags: unknown[]): ContactTag[] => tags.filter(isRecord)
  .map(tag => ({ ...tag, tag_name: firstNonEmptyText(tag.tag_name, tag.name) }))
  .filter(tag => tag.tag_name)
  .slice(0, MOST_TAGS)

export const markRead = (row: ChatSessionRow) => Object.assign(row, { unreadCount: 0, atMe: false })

export const isOfGroup = (groupId: Id) => ({ chat }: ChatSessionRow) => chat?.kind === 'group' && String(chat.group_id) === String(groupId)

/** An empty remark takes the former one back. */
function applyGroupRemarkToChatListItem(row: ChatSessionRow, { groupRemark, groupName }: GroupRemarkOverride) {
  if (!row.group) return
  row.group = { ...row.group, groupRemark, groupName: groupName || row.group.groupName }
  row.name = groupRemark || row.group.groupName || row.name || '群聊'
}

export function handleGroupRemarkUpdated(rows: ChatSessionRow[], { groupId, ...override }: GroupRemarkOverride & { groupId: Id }) {
  const row = rows.find(isOfGroup(groupId))
  if (row) applyGroupRemarkToChatListItem(row, override)
}
