import { getGroupMemberList } from '@/api/groups'
import type { GroupMemberRow, GroupMemberRows, GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import type { ApiEnvelope } from '@/session/request'
import { readTime } from '@/ui/formatTime'
import { isRole } from './group'
import { getRoleRank } from './permissions'

/** A group member from the viewer's point of view. */
export interface Member {
  /** Key for lists. Stays the same when the list is loaded again. */
  readonly key: string
  /** Id for requests; undefined when the row has none. */
  readonly uid: string | number | undefined
  /** Id for the query of the profile page. */
  readonly profileId: string | number | undefined
  /** The name that the viewer gave this user (备注), the member's name in this group, or their usual name. */
  readonly name: string
  /** Name in mentions, which all members read. */
  readonly publicName: string
  readonly avatar: string
  readonly role: GroupRole | ''
  readonly isMuted: boolean
}

/** Sorted by role: owner, admins, members. Otherwise keeps the server's order. */
export const readMembers = (rows: readonly Partial<GroupMemberRow>[]): Member[] =>
  rows.map(readMember).sort((one, other) => getRoleRank(one.role) - getRoleRank(other.role))

/** A row without any id gets `index` as its key. */
export function readMember(row: Partial<GroupMemberRow>, index: number): Member {
  const { id, role, user } = row
  const uid = row.user_id || user?.uid || undefined
  return {
    key: String(id || uid || `index ${index}`),
    uid,
    profileId: user?.uuid || uid,
    ...readNames(row, uid),
    avatar: user?.avatar || row.avatar || '',
    role: isRole(role) ? role : '',
    isMuted: isMuted(row),
  }
}

function readNames({ nickname, user }: Partial<GroupMemberRow>, uid: Member['uid']) {
  const publicName = nickname || user?.nickname
  return {
    name: user?.remark_name || publicName || (uid ? `用户${uid}` : '群员'),
    publicName: publicName || '群员',
  }
}

function isMuted({ is_muted, muted_until }: Partial<GroupMemberRow>) {
  const end = readTime(muted_until)
  return is_muted === 1 || (end !== undefined && end.getTime() > getServerTime())
}

interface MemberPagesOptions {
  groupId: Id
  fetchPage?: (groupId: Id, page: number, limit: number) => Promise<ApiEnvelope<GroupMemberRows>>
  pageSize?: number
  maxPages?: number
}

/**
 * Loads a member list page by page. After each page, yields all rows that are loaded so far. Throws if the server
 * repeats a page, because some servers never end the list. Error messages are texts for the user.
 */
export async function* loadMemberPages(options: MemberPagesOptions): AsyncGenerator<GroupMemberRow[]> {
  const { groupId, fetchPage = getGroupMemberList, pageSize = 999, maxPages = 100 } = options
  if (!groupId) throw new Error('群信息不完整，请返回后重试')
  const rows: GroupMemberRow[] = []
  const seenPages = new Set<string>()
  for (let page = 1; page <= maxPages; page++) {
    const { data } = await fetchPage(groupId, page, pageSize).catch(error => {
      throw isRecord(error) ? error : new Error('请检查网络后重试') // errors of the request layer already have a text
    })
    const { list, count, current_page = page, last_page = Infinity } = data
    const pageKey = list.map(row => row.id || row.user_id || JSON.stringify(row)).join('|')
    if (pageKey && seenPages.has(pageKey)) throw new Error('群成员分页数据异常，请稍后重试')
    seenPages.add(pageKey)

    rows.push(...list)
    yield rows
    if (!list.length || (count > 0 && rows.length >= count) || current_page >= last_page) return
  }
  throw new Error('群成员数量过多，请稍后重试')
}

export async function fetchAllGroupMembers(options: MemberPagesOptions) {
  let allRows: GroupMemberRow[] = []
  for await (const rows of loadMemberPages(options)) allRows = rows
  return readMembers(allRows)
}
