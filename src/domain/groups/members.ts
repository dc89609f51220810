import { getGroupMemberList } from '@/api/groups'
import type { GroupRole } from '@/api/groups'
import { findRows, firstNonEmptyText, firstSet, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getPublicName, getUserDisplayName } from '@/domain/people/names'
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

/** Reads a member list's reply: first the owner, then admins, then everybody else as the server has them. */
export const readMembers = (data: unknown): Member[] => findRows(data, 'list')
  .filter(isRecord)
  .map(readMember)
  .sort((one, other) => rankOf(one.role) - rankOf(other.role))

export function readMember(row: Fields, place: number): Member {
  const user = recordOf(row, 'user')
  const uid = firstSet(user.uid, row.user_id, row.uid)
  const role = firstNonEmptyText(row.role)
  return {
    key: String(firstSet(row.id, uid) ?? `place ${place}`),
    uid,
    homeId: firstSet(user.uuid) ?? uid,
    name: getMemberDisplayName(row),
    publicName: getPublicName(row, user) || '群员',
    avatar: firstNonEmptyText(user.avatar, row.avatar),
    role: isRole(role) ? role : '',
    isMuted: readFlag(row.is_muted) === true || (readTime(row.muted_until)?.getTime() ?? 0) > getServerTime(),
  }
}

/** A row's own names count more than the profile's, as far as there are any. */
function getMemberDisplayName(row: Fields) {
  const user = recordOf(row, 'user')
  const own = Object.fromEntries(Object.entries(row).filter(([, value]) => firstNonEmptyText(value)))
  const name = getUserDisplayName({ ...user, ...own, uid: firstSet(row.user_id, row.uid, user.uid) })
  return name === '用户' ? '群员' : name
}

/** How many there are, by what the reply says itself: on it, or on what describes its paging. */
function countIn(data: unknown, ...names: string[]) {
  const places = isRecord(data) ? [data, data.pagination, data.meta, data.data] : []
  return places.flatMap(place => valuesOf(place, ...names)).map(value => value === '' || value == null ? Number.NaN : Number(value))
    .find(count => Number.isFinite(count) && count >= 0)
}

type FetchPage = (groupId: string | number, page: number, limit: number) => Promise<ApiEnvelope>

interface Walk {
  groupId: string | number
  fetchPage?: FetchPage
  pageSize?: number
  maxPages?: number
}

/**
 * Reads a member list to its end, however many pages it has, and answers after each page whom it knows so far. Fails with
 * words for the person.
 */
export async function* walkMembers({ groupId, fetchPage = getGroupMemberList, pageSize = 999, maxPages = 100 }: Walk): AsyncGenerator<unknown[]> {
  if (!groupId) throw new Error('群信息不完整，请返回后重试')
  const rows: unknown[] = []
  const seen = new Set<string>()
  for (let page = 1; page <= maxPages; page++) {
    const { data } = await fetchPage(groupId, page, pageSize).catch((error) => { throw isRecord(error) ? error : new Error('请检查网络后重试') })
    const fresh = findRows(data, 'list')
    const signature = fresh.map((row, place) => isRecord(row) ? firstSet(row.id, row.user_id, row.uid, recordOf(row, 'user').uid) ?? JSON.stringify(row) : `empty ${place}`).join('|')
    if (signature && seen.has(signature)) throw new Error('群成员分页数据异常，请稍后重试')
    seen.add(signature)

    rows.push(...fresh)
    yield rows
    const total = countIn(data, 'total', 'total_count', 'count')
    const last = countIn(data, 'last_page', 'page_count')
    const current = countIn(data, 'current_page', 'page') ?? page
    if (!fresh.length || (total !== undefined && rows.length >= total) || (last !== undefined && current >= last)) return
  }
  throw new Error('群成员数量过多，请稍后重试')
}

export async function fetchAllGroupMembers(walk: Walk) {
  let all: unknown[] = []
  for await (const rows of walkMembers(walk)) all = rows
  return readMembers(all)
}
