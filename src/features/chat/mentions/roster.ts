import type { GroupMemberRow } from '@/api/groups'
import { readMember } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { getRoleRank } from '@/domain/groups/permissions'
import { createMention } from '@/domain/messages/draft'
import type { Sender } from '@/domain/messages/sender'

/** A member who can be mentioned. */
export interface MentionableMember extends Member {
  readonly uid: string | number
  /** All names and the user id, for the search. */
  readonly searchText: string
}

const { compare } = new Intl.Collator('zh-Hans-CN')

/** Reads the members without duplicates: first the owner, then admins, then others, each sorted by name. */
export function readRoster(rows: readonly Partial<GroupMemberRow>[]): MentionableMember[] {
  const members = rows.map((row, index) => {
    const member = readMember(row, index) // a row without any id gets its index as key
    const searchText = [member.name, member.publicName, row.user?.nickname, row.user?.real_name, member.uid]
      .join('\n')
      .toLowerCase()
    return { ...member, searchText }
  })
  const seenIds = new Set<string>()
  return members
    .filter((member): member is MentionableMember => {
      if (member.uid === undefined || seenIds.has(String(member.uid))) return false
      seenIds.add(String(member.uid))
      return true
    })
    .sort((one, other) => getRoleRank(one.role) - getRoleRank(other.role) || compare(one.name, other.name))
}

export function searchMembers(members: readonly MentionableMember[], typedName: string) {
  const keyword = typedName.trim().toLowerCase()
  return keyword ? members.filter(member => member.searchText.includes(keyword)) : members
}

export const matchesEverybody = (typedName: string) =>
  ['所有人', 'all'].some(name => name.includes(typedName.trim().toLowerCase()))

/**
 * Mentions the sender of a message, whose `id` can be the member's `uid` or `profileId`. The server needs the `uid`.
 */
export function createSenderMention(
  members: readonly MentionableMember[],
  { id, publicName }: Pick<Sender, 'id' | 'publicName'>,
) {
  const member = members.find(({ uid, profileId }) => [uid, profileId].map(String).includes(String(id)))
  const userId = member?.uid ?? id
  // A number, as in `MentionSheet`: equal ids are sent once.
  return createMention(Number(userId) || userId, member?.publicName || publicName || '群成员')
}
