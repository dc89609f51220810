import type { Id } from '@/api/parameters'
import { buildChatSessionKey, getChatListGroupId, getGroupChatListLastLogId, isGroupConversation } from './conversation'
import { firstNonEmptyText, firstPresent, firstSet, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { applyGroupRemarkToChatListItem, getLocalGroupRemarkUpdate } from './groupRemark'
import { formatMessageContent } from './sender'
import { formatMessageTime, getSortTime } from './time'

/** A conversation as the messages tab lists it. The tab changes its rows in place. */
export interface ChatSessionRow {
  sessionKey: string
  isGroup: boolean
  name: string
  /** Empty where there is none; the picture is up to the view then. */
  avatar: string
  /** The last message in one line. */
  message: string
  lastMessage: Fields
  unreadCount: number
  /** Somebody mentioned the person. */
  atMe: boolean
  time: string
  sortTime: number
  chat_type?: Id
  service_user_id?: Id
  /** An empty text for who answers for the company itself. */
  mer_id?: Id
  contactTags?: ContactTag[]

  groupId?: Id
  groupNumber?: string
  groupName?: string
  groupMembers?: number
  groupRemark?: string
  groupMemberRole?: string
  lastLogId?: number
  group?: Fields

  uid?: Id
  uuid?: Id
  userId?: Id
  user?: Fields
  merchant?: Fields
}

interface ContactTag {
  tag_id?: Id
  tag_name: string
}

const MOST_TAGS = 5

/** Anything but a list of conversations gives no rows. */
export const convertServiceListToChatList = (list: unknown, currentUid: Id | null) =>
  Array.isArray(list) ? list.filter(isRecord).map(item => toRow(item, currentUid)) : []

function toRow(item: Fields, currentUid: Id | null): ChatSessionRow {
  const isGroup = isGroupConversation(item)
  const last = recordOf(item, 'last')
  const row = {
    sessionKey: buildChatSessionKey(item),
    isGroup,
    message: isRecord(item.last) ? formatMessageContent(last, isGroup, currentUid) : '暂无消息',
    lastMessage: last,
    unreadCount: Number(firstPresent(item.num, item.service_unread, item.user_unread, item.unread)) || 0,
    atMe: isMentioned(item, isGroup ? {} : last),
    ...lastTime(item, last),
    chat_type: firstPresent(item.chat_type),
    service_user_id: firstPresent(item.service_user_id),
    mer_id: item.mer_id === '' ? '' : firstPresent(item.mer_id),
    ...Array.isArray(item.contact_tags) && { contactTags: readTags(item.contact_tags) },
  }
  return isGroup ? { ...row, ...groupPart(item) } : { ...row, ...peerPart(item) }
}

function groupPart(item: Fields) {
  const group = recordOf(item, 'group')
  const groupId = getChatListGroupId(item)
  const groupName = firstNonEmptyText(...valuesOf(item, 'group_name'), ...valuesOf(group, 'group_name'), item.name, group.name)
  const groupRemark = firstNonEmptyText(
    ...valuesOf(item, 'group_remark'),
    ...valuesOf(group, 'group_remark'),
    ...valuesOf(ownMembership(item), 'group_remark'),
  )
  const part = {
    name: groupRemark || groupName || '群聊',
    avatar: firstNonEmptyText(group.group_avatar),
    groupId,
    groupNumber: firstNonEmptyText(...valuesOf(item, 'group_number'), ...valuesOf(group, 'group_number')),
    groupName,
    groupMembers: Number(firstSet(...valuesOf(item, 'member_count'), ...valuesOf(group, 'member_count'))) || 0,
    groupRemark,
    groupMemberRole: getGroupMemberRole(item),
    lastLogId: getGroupChatListLastLogId(item),
    group: { ...group, group_name: groupName, group_remark: groupRemark },
  }
  const renamed = getLocalGroupRemarkUpdate(groupId)
  if (renamed) applyGroupRemarkToChatListItem(part, renamed)
  return part
}

function peerPart(item: Fields) {
  const user = recordOf(item, 'user')
  const merchant = recordOf(item, 'merchant')
  return {
    name: firstNonEmptyText(merchant.mer_name, user.display_name, user.nickname),
    avatar: firstNonEmptyText(merchant.mer_avatar, user.user_avatar, user.avatar),
    uid: firstPresent(item.uid),
    uuid: firstPresent(item.uuid),
    userId: firstSet(user.uid) ?? 0,
    user,
    ...isRecord(item.merchant) && { merchant },
  }
}

const ownMembership = (item: Fields) =>
  [...valuesOf(item, 'member_info'), ...valuesOf(item.group, 'member_info')].find(isRecord)

/** owner, admin or member; empty when the record doesn't tell. */
const getGroupMemberRole = (record: Fields) => firstNonEmptyText(
  ...valuesOf(record, 'my_role'),
  record.groupMemberRole,
  ownMembership(record)?.role,
  ...valuesOf(record, 'member_role'),
  ...valuesOf(record.group, 'member_role'),
)

/** The first flag that says anything decides. */
const isMentioned = (item: Fields, last: Fields) =>
  [...valuesOf(item, 'at_me', 'at_me_flag'), ...valuesOf(last, 'at_me')].map(readFlag).find(flag => flag !== undefined) === true

function lastTime(item: Fields, last: Fields) {
  const time = firstPresent(item.last_time, last.send_time)
  return {
    time: time === undefined ? firstNonEmptyText(last.send_date) : formatMessageTime(time),
    sortTime: getSortTime(item.last_time) || getSortTime(last.send_time),
  }
}

const readTags = (tags: unknown[]): ContactTag[] => tags.filter(isRecord)
  .map(tag => ({ ...tag, tag_name: firstNonEmptyText(tag.tag_name, tag.name) }))
  .filter(tag => tag.tag_name)
  .slice(0, MOST_TAGS)
