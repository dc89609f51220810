import type { MessageAuthor, MessageRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
import type { Chat } from './chat'

/** The author of a message, as its room shows them. */
export interface Sender {
  /** Id for the author's profile page: the `uuid` of their record, if the message has one. */
  id: Id
  name: string
  /**
   * The viewer's own name for this member, or the member's name in the group. Empty if the message has neither. Takes
   * priority over the member list, which takes priority over `name`.
   */
  memberName?: string
  /** Name in mentions, which all members read. */
  publicName?: string
  avatar: string
  /** A merchant's customer service instead of a user. */
  isShop?: boolean
}

/**
 * Whether a message is on the viewer's side of the chat. In chats with a customer, that is the merchant's side, no
 * matter which employee has replied.
 */
export function isOwnSide(message: MessageRecord, chat: Chat, me: Id | null) {
  switch (chat.kind) {
    case 'group':
      return message.is_sent === undefined ? String(getAuthorId(message)) === String(me) : message.is_sent === 1
    case 'private':
      return String(message.uuid) === String(chat.uuid) // `uuid` is the recipient
    case 'service':
      return message.send_type !== 1 // 1: the merchant wrote it
    case 'customer':
      return message.send_type === 1
  }
}

/** Whether this user wrote the message, on any device. Unlike `isOwnSide`, excludes other employees of the merchant. */
export const isOwnMessage = (message: MessageRecord, chat: Chat, me: Id | null) =>
  chat.kind === 'customer' ? String(message.sender_uid) === String(me) : isOwnSide(message, chat, me)

/** The author's id in a group, where some messages only have it in a nested record. */
const getAuthorId = ({ uid, sender_uid, user, member }: MessageAuthor) =>
  uid || sender_uid || user?.uid || user?.uuid || member?.user_id

/** The id for the author's profile page; 0 without any. */
const getProfileId = (message: MessageAuthor) => message.user?.uuid || message.user?.uid || getAuthorId(message) || 0

/** `isOwn`: the message is on the viewer's side of the chat. */
export function readSender(message: MessageRecord, chat: Chat, isOwn: boolean): Sender {
  switch (chat.kind) {
    case 'group':
      return readMember(message)
    case 'private':
      return readUser(message)
    case 'service':
      return isOwn ? readUser(message) : readShop(message)
    case 'customer':
      return isOwn ? readShop(message) : readUser(message)
  }
}

const readUser = (message: MessageRecord): Sender => ({
  id: getProfileId(message),
  name: getUserName(message.user),
  avatar: message.user?.avatar ?? '',
})

/** The ids beside `service` are the customer's. */
const readShop = ({ service = {} }: MessageRecord): Sender => ({
  id: service.uuid || service.uid || 0,
  name: getUserName(service),
  avatar: service.avatar ?? '',
  isShop: true,
})

const readMember = (message: MessageRecord): Sender => ({
  id: getProfileId(message),
  name: getGroupMessageSenderName(message) || '群成员',
  memberName: getMemberName(message),
  publicName: getPublicMemberName(message),
  avatar: message.user?.avatar || message.sender_avatar || '',
})

// Names of an author, or an empty text when the message has none. Only `getGroupMessageSenderName` then shows the
// author's id.

/** The viewer's own name for this user, or their nickname. */
const getUserName = (user: MessageAuthor['user']) => user?.display_name || user?.nickname || ''

/** For group chats: the viewer's own name for this member, or the member's name in the group. */
const getMemberName = ({ member, member_nickname }: MessageAuthor) =>
  member?.display_name || member?.group_nickname || member_nickname || ''

/** For mentions: never the viewer's own name for this member. */
const getPublicMemberName = ({ member, member_nickname, sender_nickname, user }: MessageAuthor) =>
  member?.group_nickname || member_nickname || sender_nickname || user?.nickname || ''

/** For lists, search results and `Sender.name`: the viewer's own name for the author, then the name in the group. */
export function getGroupMessageSenderName(message: MessageAuthor) {
  const { user } = message
  const id = getAuthorId(message)
  return (
    message.display_name ||
    user?.display_name ||
    getMemberName(message) ||
    message.sender_nickname ||
    user?.nickname ||
    (id ? `用户${id}` : '')
  )
}

/**
 * For banners in all chats: the most specific name in the message. A merchant's customer service takes priority over
 * its customer.
 */
export function getBannerSenderName(message: MessageAuthor) {
  const { member } = message
  return (
    message.display_name ||
    message.member_nickname ||
    message.sender_nickname ||
    member?.display_name ||
    member?.group_nickname ||
    getUserName(message.service) ||
    getUserName(message.user)
  )
}
