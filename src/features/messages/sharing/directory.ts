import type { DirectoryRecord } from '@/api/chats'
import { readGroupInfo } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import type { ChatDetails } from '@/domain/messages/openChat'

export type DirectoryTab = 'recent' | 'group' | 'contact'

/** A user or group to share with. */
export interface Addressee {
  key: string
  name: string
  avatar: string
  /** Avatars of members, for a group without a picture. */
  memberAvatars: readonly string[]
  memberCount: number | null
  /** A to Z, or #. */
  letter: string
  /** The user has left this group, or may not write there. */
  isClosed: boolean
  chat: Chat
  chatDetails: ChatDetails
}

/**
 * Reads a row of the server's directory. Undefined for a row without an id, so that nothing is sent to a wrong chat.
 */
export function readAddressee(row: DirectoryRecord, tab: DirectoryTab): Addressee | undefined {
  const isGroup = tab === 'group' || (tab === 'recent' && row.chat_type === 3) // recent chats are of all kinds
  if (isGroup) return readGroup(row)
  return readUser(row, Number(tab === 'contact' ? row.contact_uid : row.uuid))
}

function readGroup(row: DirectoryRecord): Addressee | undefined {
  const groupId = Number(row.group_id)
  if (!(groupId > 0)) return undefined
  const groupInfo = readGroupInfo(row)
  return {
    key: `group ${groupId}`,
    name: row.display_name || groupInfo.groupRemark || groupInfo.groupName || `群聊${groupId}`,
    avatar: row.group_avatar ?? '',
    memberAvatars: row.group_avatar_members?.slice(0, 9) ?? [], // a group's picture shows up to nine
    memberCount: groupInfo.memberCount,
    letter: getLetter(row),
    isClosed: row.is_removed === 1 || row.can_send_message === false,
    chat: { kind: 'group', group_id: groupId },
    chatDetails: groupInfo,
  }
}

function readUser(row: DirectoryRecord, uuid: number): Addressee | undefined {
  if (!(uuid > 0)) return undefined
  return {
    key: `user ${uuid}`,
    name: row.display_name || `联系人${uuid}`,
    avatar: row.avatar ?? '',
    memberAvatars: [],
    memberCount: null,
    letter: getLetter(row),
    isClosed: false,
    chat: { kind: 'private', uuid },
    chatDetails: { uid: uuid }, // part of the chat's address, although the page only reads `uuid`
  }
}

function getLetter({ first_char = '' }: DirectoryRecord) {
  const letter = first_char.toUpperCase()
  return /^[A-Z]$/.test(letter) ? letter : '#'
}
