import type { GroupMemberRow } from '@/api/groups'
import { readMember } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { rankOf } from '@/domain/groups/rights'

/** A member who can be mentioned. */
export interface Callable extends Member {
  readonly uid: string | number
  /** All names and the public number, for the search. */
  readonly words: string
}

const { compare } = new Intl.Collator('zh-Hans-CN')

/** Owner first, then admins, then members, each sorted by name. */
export function readRoster(rows: readonly Partial<GroupMemberRow>[]): Callable[] {
  const members = rows.map((row, index) => {
    const member = readMember(row, index)
    return { ...member, words: [member.name, member.publicName, row.user?.nickname, row.user?.real_name, member.uid].join('\n').toLowerCase() }
  })
  const seen = new Set<string>()
  return members
    .filter((member): member is Callable => member.uid !== undefined && !seen.has(String(member.uid)) && Boolean(seen.add(String(member.uid))))
    .sort((one, other) => rankOf(one.role) - rankOf(other.role) || compare(one.name, other.name))
}

export function findCallable(members: readonly Callable[], typed: string) {
  const words = typed.trim().toLowerCase()
  return words ? members.filter(member => member.words.includes(words)) : members
}

export const findsEverybody = (typed: string) => ['所有人', 'all'].some(words => words.includes(typed.trim().toLowerCase()))
