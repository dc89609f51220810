import type { Id } from '@/api/parameters'
import { getUserDisplayName } from '@/domain/people/names'
import { firstNonEmptyText, firstSet, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { formatChatMessagePreview } from './preview'

/** What a group message itself says about whether its reader wrote it; nothing when it doesn't say. */
export function readOwnFlag(message: Fields) {
  const flag = valuesOf(message, 'is_sent', 'send_type').find(value => value != null)
  return flag === undefined ? undefined : readFlag(flag) === true
}

export function isCurrentUserGroupMessage(message: Fields, currentUid: Id | null) {
  const flag = readOwnFlag(message)
  if (flag !== undefined) return flag
  const sender = firstSet(
    ...valuesOf(message, 'uid', 'user_id', 'sender_uid', 'from_uid'),
    ...valuesOf(message.user, 'uid', 'uuid'),
    ...valuesOf(message.sender, 'uid', 'uuid', 'user_id'),
  )
  return sender !== undefined && String(sender) === String(currentUid ?? '')
}

/** Who wrote a group message, as its reader calls them; empty when the message doesn't tell. */
export function getGroupMessageSenderName(message: Fields) {
  const { user, sender } = message
  const member = recordOf(message, 'member', 'group_member')
  const first = (name: string, ...people: unknown[]) => firstNonEmptyText(...people.flatMap(person => valuesOf(person, name)))

  const name = getUserDisplayName({
    display_name: first('display_name', message, user, member, sender),
    display_nickname: first('display_nickname', message, user, member),
    remark_name: first('remark_name', message, user, member, sender),
    group_nickname: first('group_nickname', member, user, sender),
    user_name: first('user_name', message, member, user, sender),
    sender_nickname: first('sender_nickname', message),
    nickname: firstNonEmptyText(message.nickname, member.nickname, member.name, first('nickname', user, sender)),
    uid: firstSet(message.uid, message.user_id, ...valuesOf(user, 'uid', 'uuid'), member.user_id, ...valuesOf(sender, 'uid')),
  })
  if (name !== '用户') return name
  return firstNonEmptyText(
    ...valuesOf(message, 'sender_remark', 'member_remark', 'group_member_remark'),
    ...valuesOf(member, 'remark', 'member_remark', 'group_remark'),
    ...valuesOf(user, 'remark', 'member_remark', 'group_remark'),
    ...valuesOf(sender, 'remark', 'member_remark'),
  )
}

/** What the sender is called in their group, whatever the reader calls them elsewhere; empty when the message doesn't tell. */
export const getMemberName = (message: Fields) => firstNonEmptyText(
  ...valuesOf(recordOf(message, 'member', 'group_member'), 'display_name', 'remark_name', 'group_nickname', 'nickname'),
  ...valuesOf(message, 'member_nickname'),
)

/** The last message as a conversation's row shows it. */
export const formatMessageContent = (message: Fields, isGroup: boolean, currentUid: Id | null) => formatChatMessagePreview(message, {
  isGroup,
  isCurrentUser: isGroup && isCurrentUserGroupMessage(message, currentUid),
  senderName: isGroup ? getGroupMessageSenderName(message) : '',
})
