import type { MessageAuthor, MessageRecord } from '@/api/chats'
import type { Id } from '@/api/parameters'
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
export function isOwnSide(message: MessageRecord, chat: Chat, me: Id | null) {
  switch (chat.kind) {
    case 'group': return message.is_sent === undefined ? String(writerOf(message)) === String(me) : message.is_sent === 1
    case 'private': return String(message.uuid) === String(chat.uuid) // it names who gets the message
    case 'service': return message.send_type !== 1
    case 'customer': return message.send_type === 1
  }
}

/** Whether the person wrote it, on this phone or another one. */
export const isOwnMessage = (message: MessageRecord, chat: Chat, me: Id | null) =>
  chat.kind === 'customer' ? String(message.sender_uid) === String(me) : isOwnSide(message, chat, me)

/** For groups. Some messages name who wrote them only in a record. */
const writerOf = ({ uid, sender_uid, user, member }: MessageAuthor) => uid || sender_uid || user?.uid || user?.uuid || member?.user_id

export function readSender(message: MessageRecord, chat: Chat, own: boolean): Sender {
  const isShop = chat.kind === 'service' ? !own : chat.kind === 'customer' && own
  const person = (isShop ? message.service : message.user) ?? {}
  const id = person.uuid || person.uid || (!isShop && writerOf(message)) || 0
  const { avatar = '' } = person
  if (chat.kind !== 'group') return { id, name: person.display_name || person.nickname || '', avatar, ...isShop && { isShop } }
  return {
    id,
    name: getGroupMessageSenderName(message) || '群成员',
    memberName: getMemberName(message),
    publicName: message.member?.group_nickname || message.member_nickname || message.sender_nickname || person.nickname || '',
    avatar: avatar || message.sender_avatar || '',
  }
}

// What somebody is called. All three are empty when the message doesn't tell.

/** In a group's room: as the group knows them, whatever the reader calls them elsewhere. */
const getMemberName = ({ member, member_nickname }: MessageAuthor) => member?.display_name || member?.group_nickname || member_nickname || ''

/** In lists, and where messages are found: as the reader calls them, then as the group does. */
export function getGroupMessageSenderName(message: MessageAuthor) {
  const id = writerOf(message)
  return message.display_name || message.user?.display_name || getMemberName(message) || message.sender_nickname || message.user?.nickname || (id ? `用户${id}` : '')
}

/** On the banner, in every kind of chat: whatever stands closest to the message. A shop's service stands before its customer. */
export const getAnnouncedName = (message: MessageAuthor) => message.display_name || message.member_nickname || message.sender_nickname || getMemberName(message)
  || [message.service, message.user].map(person => person?.display_name || person?.nickname).find(Boolean) || ''
