import { isRecord, pickAll } from '@/domain/fields'
import { parseCount } from '@/session/unread'

/** Each kind of record names the count differently. */
const fieldNames = ['member_count', 'member_num', 'user_count', 'group_member_count', 'group_members', 'members_count']

/** Member count from any record about a group, or from the `group` inside it; null when unknown. */
export function getGroupMemberCount(group: unknown): number | null {
  if (!isRecord(group)) return null
  const counts = [...pickAll(group, ...fieldNames), ...pickAll(group.group, ...fieldNames)].map(parseCount)
  return counts.find(count => count !== undefined) ?? null
}
