import { firstNonEmptyText, firstSet, recordOf } from '@/domain/fields'
import { getUserDisplayName } from '@/domain/people/names'

/** One who has begun to follow the person, from a row of the list of follows. */
export function readFollower(row: object) {
  const person = recordOf(row, 'follower')
  const { id, follower_id, is_read, created_at } = row as Record<string, unknown>
  const uid = firstSet(firstNonEmptyText(follower_id), person.uid) ?? ''
  return {
    id: firstSet(id as string | number) ?? uid,
    uid,
    name: getUserDisplayName({ ...person, uid }),
    avatar: firstNonEmptyText(person.avatar),
    isNew: Number(is_read ?? 1) === 0,
    day: firstNonEmptyText(created_at).split(' ')[0]!,
  }
}
