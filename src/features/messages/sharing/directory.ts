import { firstNonEmptyText, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { normalizeAvatarMembers } from '@/domain/groups/group'
import { getGroupMemberCount } from '@/domain/groups/memberCount'
import type { Chat } from '@/domain/messages/chat'
import type { Known } from '@/domain/messages/openChat'

export type DirectoryTab = 'recent' | 'group' | 'contact'

/** Somebody, or a group, that something can be sent to. */
export interface Addressee {
  key: string
  name: string
  avatar: string
  /** Members' pictures, which stand for a group. */
  faces: readonly string[]
  memberCount: number | null
  /** A to Z, or #. */
  letter: string
  /** The person has left this group, or may not write there. */
  closed: boolean
  chat: Chat
  known: Known
}

/** Answers nothing for a row that doesn't say whom it is about: nothing may go to the wrong address. */
export function readAddressee(row: unknown, tab: DirectoryTab): Addressee | undefined {
  if (!isRecord(row)) return undefined
  const letter = /^[A-Z]$/.exec(firstNonEmptyText(...valuesOf(row, 'first_char')).toUpperCase())?.[0] ?? '#'
  if (tab === 'group' || (tab === 'recent' && Number(row.chat_type) === 3)) {
    const group = recordOf(row, 'group')
    const groupId = Number(row.group_id ?? group.group_id)
    if (!(groupId > 0)) return undefined
    const groupName = firstNonEmptyText(row.group_name, group.group_name)
    const groupRemark = firstNonEmptyText(row.my_group_remark, row.group_remark, group.group_remark)
    const name = firstNonEmptyText(row.display_name, row.group_display_name, groupRemark, groupName) || `群聊${groupId}`
    const groupNumber = firstNonEmptyText(row.group_number, group.group_number)
    const memberCount = getGroupMemberCount(row)
    const faces = normalizeAvatarMembers(row)
    return {
      key: `group ${groupId}`,
      name,
      avatar: firstNonEmptyText(row.group_avatar, group.group_avatar),
      faces: faces.length ? faces : normalizeAvatarMembers(group),
      memberCount,
      letter,
      closed: Number(row.is_removed) === 1 || row.can_send_message === false,
      chat: { kind: 'group', group_id: groupId },
      known: { groupNumber, groupName, groupRemark, memberCount },
    }
  }
  const user = recordOf(row, 'user')
  const uuid = Number(tab === 'contact' ? row.contact_uid : row.uuid ?? user.uuid)
  if (!(uuid > 0)) return undefined
  return {
    key: `user ${uuid}`,
    name: firstNonEmptyText(row.display_name, user.display_name, row.remark_name, row.nickname, user.nickname, user.user_name) || `联系人${uuid}`,
    avatar: firstNonEmptyText(row.avatar, user.user_avatar, user.avatar),
    faces: [],
    memberCount: null,
    letter,
    closed: false,
    chat: { kind: 'private', uuid },
    known: { uid: uuid },
  }
}
