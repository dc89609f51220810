import type { Id } from '@/api/parameters'
import { followUser } from '@/api/profile'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import type { RecordChange } from '@/screen/changes'
import { optimisticToggle } from '@/screen/optimisticToggle'

declare module '@/screen/changes' {
  interface ChangingRecords {
    /**
     * Identified by the user's id. `remark_name` is the name that the viewer has given to this user (备注).
     * `display_name` is the same, or the user's own name if there is no such name.
     */
    person: { followed: boolean; follower_count: number; remark_name: string; display_name: string }
  }
}

/**
 * Applies an announced change to a row, if the row shows that user. `change` is missing for removed records: then the
 * row stays.
 */
export const applyUserChange = <Row extends { uid: string; name: string; followed: boolean }>(
  row: Row,
  { id, change }: RecordChange<'person'>,
): Row =>
  row.uid === id && change
    ? { ...row, followed: change.followed ?? row.followed, name: change.display_name || row.name }
    : row

interface FollowableUser {
  uid: Id
  followed: boolean
  /** If it is given, the number changes at once, too. */
  followerCount?: number
}

/** Follows or unfollows a user, on every page that shows them. */
export function toggleUserFollow({ uid, followed, followerCount }: FollowableUser) {
  const show = (isFollowed: boolean) =>
    announceChange('person', uid, {
      followed: isFollowed,
      ...(followerCount !== undefined && { follower_count: followerCount + Number(isFollowed) - Number(followed) }),
    })
  return optimisticToggle(`person ${uid}`, {
    apply: () => show(!followed),
    rollback: () => show(followed),
    async send() {
      const { message } = await followUser(uid, { action: followed ? 1 : 0 }) // 1 unfollows
      toast(message || '操作成功')
    },
  })
}
