import { firstNonEmptyText, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/** Whether the payload tells that people are no longer in a group. Some of these come in the shape of a message. */
export const isRemovalFromGroup = (payload: Fields) => payload.type === 'group_member_removed'
  || valuesOf(payload, 'member_removed', 'group_member_removed').some(flag => readFlag(flag) === true)

/** Single ids, lists of them, and texts such as "3, 5". */
const idsIn = (value: unknown): string[] => Array.isArray(value)
  ? value.flatMap(idsIn)
  : firstNonEmptyText(value).split(',').map(id => id.trim()).filter(Boolean)

/** Whether the removal is about this person. One that names nobody is about whoever gets it. */
export function isRemovalOf(payload: Fields, uid: string | number | null) {
  const named = [
    ...valuesOf(payload, 'user_id', 'user_ids', 'removed_user_id', 'removed_user_ids', 'member_id', 'member_ids'),
    ...valuesOf(recordOf(payload, 'user'), 'uid', 'user_id', 'uuid'),
  ].flatMap(idsIn)
  return !named.length || !uid || named.includes(String(uid))
}

/** Whether a refusal says that the person is no member of the group, or that there is none any more. Only for the server's own words: people write such things too. */
export const isMembershipError = (text: string) => /移出群|移除群|踢出群|不在.*群|不是.*群成员|非群成员|已退群|已退出群|群.*已解散/s.test(text)
