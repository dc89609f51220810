import type { Id } from '@/api/parameters'
import { getPublicName, getUserDisplayName } from '@/domain/people/names'
import { firstNonEmptyText, firstSet, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import type { Chat } from './chat'

/** Who wrote a message, as its room shows them. */
export interface Sender {
  id: Id
  name: string
  /** How the group knows them, where the message tells; it counts more than a list of members, and that more than `name`. */
  memberName?: string
  /** What the others in the group read when somebody calls them. */
  publicName?: string
  avatar: string
  /** A merchant's service, and no person. */
  isShop?: boolean
}

/** Whether a message stands on the person's side of its room. With a customer that is the shop's, whoever answered. */
export function isOwnSide(message: Fields, chat: Chat, me: Id | null) {
  switch (chat.kind) {
    case 'group': return isOwnInGroup(message, me)
    case 'private': return String(message.uuid) === String(chat.uuid) // it names who gets the message
    case 'service': return Number(message.send_type) !== 1
    case 'customer': return Number(message.send_type) === 1
  }
}

/** Whether the person wrote it, on this phone or another one. */
export const isOwnMessage = (message: Fields, chat: Chat, me: Id | null) =>
  chat.kind === 'customer' ? String(message.sender_uid) === String(me) : isOwnSide(message, chat, me)

function isOwnInGroup(message: Fields, me: Id | null) {
  const flag = valuesOf(message, 'is_sent', 'send_type').find(value => value != null)
  if (flag !== undefined) return readFlag(flag) === true
  const writer = firstSet(
    ...valuesOf(message, 'uid', 'user_id', 'sender_uid', 'from_uid'),
    ...valuesOf(message.user, 'uid', 'uuid'),
    ...valuesOf(message.sender, 'uid', 'uuid', 'user_id'),
  )
  return writer !== undefined && String(writer) === String(me)
}

export function readSender(message: Fields, chat: Chat, own: boolean): Sender {
  const isShop = chat.kind === 'service' ? !own : chat.kind === 'customer' && own
  const person = recordOf(message, isShop ? 'service' : 'user')
  return {
    id: firstSet(person.uuid, person.uid) ?? 0,
    name: chat.kind === 'group' ? getGroupMessageSenderName(message) || '群成员' : firstNonEmptyText(person.remark_name, person.nickname),
    ...chat.kind === 'group' && { memberName: getMemberName(message), publicName: getPublicName(recordOf(message, 'member', 'group_member'), message, person) },
    avatar: firstNonEmptyText(person.avatar),
    ...isShop && { isShop },
  }
}

// What somebody is called. All three are empty when the message doesn't tell.

/** In a group's room: as the group knows them, whatever the reader calls them elsewhere. */
const getMemberName = (message: Fields) => firstNonEmptyText(
  ...valuesOf(recordOf(message, 'member', 'group_member'), 'display_name', 'remark_name', 'group_nickname', 'nickname'),
  ...valuesOf(message, 'member_nickname'),
)

/** In lists, and where messages are found: as the reader calls them, then as the group does. */
export function getGroupMessageSenderName(message: Fields) {
  const { user, sender } = message
  const member = recordOf(message, 'member', 'group_member')
  const first = (name: string, ...people: unknown[]) => firstNonEmptyText(...people.flatMap(person => valuesOf(person, name)))

  const name = getUserDisplayName({
    display_name: first('display_name', message, user, member, sender),
    display_nickname: first('display_nickname', message, user, member),
    remark_name: first('remark_name', message, user, member, sender),
    group_nickname: first('group_nickname', message, member, user, sender),
    user_name: first('user_name', message, member, user, sender),
    sender_nickname: first('sender_nickname', message),
    nickname: firstNonEmptyText(message.nickname, member.nickname, member.name, first('nickname', user, sender)),
    uid: firstSet(message.uid, message.user_id, ...valuesOf(user, 'uid', 'uuid'), member.user_id, ...valuesOf(sender, 'uid'), ...valuesOf(message, 'sender_uid')),
  })
  if (name !== '用户') return name
  return firstNonEmptyText(
    ...valuesOf(message, 'sender_remark', 'member_remark', 'group_member_remark'),
    ...valuesOf(member, 'remark', 'member_remark', 'group_remark'),
    ...valuesOf(user, 'remark', 'member_remark', 'group_remark'),
    ...valuesOf(sender, 'remark', 'member_remark'),
  )
}

/** On the banner, in every kind of chat: whatever stands closest to the message. A shop's service stands before its customer. */
export const getAnnouncedName = (message: Fields) => firstNonEmptyText(
  ...valuesOf(message, 'sender_display_name', 'sender_nickname', 'display_name', 'display_nickname', 'remark_name', 'group_nickname', 'user_name', 'nickname', 'name'),
  ...[['member', 'group_member'], ['service', 'customer_service'], ['user', 'user_info'], ['sender']]
    .flatMap(names => valuesOf(recordOf(message, ...names), 'display_name', 'remark_name', 'group_nickname', 'nickname', 'name')),
)
