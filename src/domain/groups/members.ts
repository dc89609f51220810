import { getGroupMemberList } from '@/api/groups'
import type { GroupMemberRow, GroupMemberRows, GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import type { ApiEnvelope } from '@/session/request'
import { readTime } from '@/ui/formatTime'
import { isRole } from './group'
import { rankOf } from './rights'

/** A group member from the viewer's point of view. */
export interface Member {
  /** Stays the same when the list is loaded again. */
  readonly key: string
  /** Id for requests; undefined when the row has none. */
  readonly uid: string | number | undefined
  /** Id for the address of their profile. */
  readonly homeId: string | number | undefined
  /** The viewer's remark, the member's name in this group, or their usual name. */
  readonly name: string
  /** Name in mentions, which all members read. */
  readonly publicName: string
  readonly avatar: string
  readonly role: GroupRole | ''
  readonly isMuted: boolean
}

/** Sorted by role: owner, admins, members. Otherwise keeps the server's order. */
export const readMembers = (rows: readonly Partial<GroupMemberRow>[]): Member[] => rows
  .map(readMember)
  .sort((one, other) => rankOf(one.role) - rankOf(other.role))

export function readMember({ id, user_id, nickname, role, user, avatar, is_muted, muted_until }: Partial<GroupMemberRow>, index: number): Member {
  const uid = user_id || user?.uid || undefined
  return {
    key: String(id || uid || `place ${index}`),
    uid,
    homeId: user?.uuid || uid,
    name: user?.remark_name || nickname || user?.nickname || (uid ? `用户${uid}` : '群员'),
    publicName: nickname || user?.nickname || '群员',
    avatar: user?.avatar || avatar || '',
    role: isRole(role) ? role : '',
    isMuted: is_muted === 1 || (readTime(muted_until)?.getTime() ?? 0) > getServerTime(),
  }
}

interface WalkOptions {
  groupId: Id
  fetchPage?: (groupId: Id, page: number, limit: number) => Promise<ApiEnvelope<GroupMemberRows>>
  pageSize?: number
  maxPages?: number
}

/** Loads all pages of a member list. Yields all rows so far after each page. Errors have texts for the user. */
export async function* walkMembers({ groupId, fetchPage = getGroupMemberList, pageSize = 999, maxPages = 100 }: WalkOptions): AsyncGenerator<GroupMemberRow[]> {
  if (!groupId) throw new Error('群信息不完整，请返回后重试')
  const rows: GroupMemberRow[] = []
  const seen = new Set<string>()
  for (let page = 1; page <= maxPages; page++) {
    const { data } = await fetchPage(groupId, page, pageSize).catch((error) => { throw isRecord(error) ? error : new Error('请检查网络后重试') })
    const { list, count, current_page = page, last_page = Infinity } = data
    const signature = list.map(row => row.id || row.user_id || JSON.stringify(row)).join('|')
    if (signature && seen.has(signature)) throw new Error('群成员分页数据异常，请稍后重试')
    seen.add(signature)

    rows.push(...list)
    yield rows
    if (!list.length || (count > 0 && rows.length >= count) || current_page >= last_page) return
  }
  throw new Error('群成员数量过多，请稍后重试')
}

export async function fetchAllGroupMembers(walk: WalkOptions) {
  let all: GroupMemberRow[] = []
  for await (const rows of walkMembers(walk)) all = rows
  return readMembers(all)
}
