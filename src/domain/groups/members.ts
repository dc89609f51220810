import { getGroupMemberList } from '@/api/groups'
import type { GroupMemberRow, GroupMemberRows, GroupRole } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import { getServerTime } from '@/platform/serverTime'
import type { ApiEnvelope } from '@/session/request'
import { readTime } from '@/ui/formatTime'
import { isRole } from './group'
import { rankOf } from './rights'

/** Somebody in a group, as the person who looks at it knows them. */
export interface Member {
  /** The same for the same member, however often the list is read. */
  readonly key: string
  /** Names the member in calls; nothing when the row doesn't say. */
  readonly uid: string | number | undefined
  /** Names them in the address of their homepage. */
  readonly homeId: string | number | undefined
  /** Their name in this group, the viewer's own name for them, or the usual one. */
  readonly name: string
  /** What the others read when somebody calls them. */
  readonly publicName: string
  readonly avatar: string
  readonly role: GroupRole | ''
  readonly isMuted: boolean
}

/** First the owner, then admins, then everybody else as the server has them. */
export const readMembers = (rows: readonly Partial<GroupMemberRow>[]): Member[] => rows
  .map(readMember)
  .sort((one, other) => rankOf(one.role) - rankOf(other.role))

export function readMember({ id, user_id, nickname, role, user, avatar, is_muted, muted_until }: Partial<GroupMemberRow>, place: number): Member {
  const uid = user_id || user?.uid || undefined
  return {
    key: String(id || uid || `place ${place}`),
    uid,
    homeId: user?.uuid || uid,
    name: user?.remark_name || nickname || user?.nickname || (uid ? `用户${uid}` : '群员'),
    publicName: nickname || user?.nickname || '群员',
    avatar: user?.avatar || avatar || '',
    role: isRole(role) ? role : '',
    isMuted: is_muted === 1 || (readTime(muted_until)?.getTime() ?? 0) > getServerTime(),
  }
}

interface Walk {
  groupId: Id
  fetchPage?: (groupId: Id, page: number, limit: number) => Promise<ApiEnvelope<GroupMemberRows>>
  pageSize?: number
  maxPages?: number
}

/**
 * Reads a member list to its end, however many pages it has, and answers after each page whom it knows so far. Fails with
 * words for the person.
 */
export async function* walkMembers({ groupId, fetchPage = getGroupMemberList, pageSize = 999, maxPages = 100 }: Walk): AsyncGenerator<GroupMemberRow[]> {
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

export async function fetchAllGroupMembers(walk: Walk) {
  let all: GroupMemberRow[] = []
  for await (const rows of walkMembers(walk)) all = rows
  return readMembers(all)
}
