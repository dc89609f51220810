import type { DirectoryRecord } from '@/api/chats'
import { readKnownGroup } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import type { Known } from '@/domain/messages/openChat'

export type DirectoryTab = 'recent' | 'group' | 'contact'

/** A user or group to share with. */
export interface Addressee {
  key: string
  name: string
  avatar: string
  /** Avatars of members, for a group without a picture. */
  faces: readonly string[]
  memberCount: number | null
  /** A to Z, or #. */
  letter: string
  /** The user has left this group, or may not write there. */
  closed: boolean
  chat: Chat
  known: Known
}

/** Returns undefined for a row without an id, so that nothing is sent to a wrong chat. */
export function readAddressee(row: DirectoryRecord, tab: DirectoryTab): Addressee | undefined {
  const common = { avatar: row.avatar ?? '', letter: /^[A-Z]$/.exec(row.first_char?.toUpperCase() ?? '')?.[0] ?? '#' }
  if (tab === 'group' || (tab === 'recent' && row.chat_type === 3)) {
    const groupId = Number(row.group_id)
    if (!(groupId > 0)) return undefined
    const known = readKnownGroup(row)
    return {
      ...common,
      key: `group ${groupId}`,
      name: row.display_name || known.groupRemark || known.groupName || `群聊${groupId}`,
      avatar: row.group_avatar ?? '',
      faces: row.group_avatar_members?.slice(0, 9) ?? [],
      memberCount: known.memberCount,
      closed: row.is_removed === 1 || row.can_send_message === false,
      chat: { kind: 'group', group_id: groupId },
      known,
    }
  }
  const uuid = Number(tab === 'contact' ? row.contact_uid : row.uuid)
  if (!(uuid > 0)) return undefined
  return {
    ...common,
    key: `user ${uuid}`,
    name: row.display_name || `联系人${uuid}`,
    faces: [],
    memberCount: null,
    closed: false,
    chat: { kind: 'private', uuid },
    known: { uid: uuid },
  }
}
