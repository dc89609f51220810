import { followUser } from '@/api/profile'
import type { Id } from '@/api/parameters'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import type { RecordChange } from '@/screen/changes'
import { turn } from '@/screen/turn'

declare module '@/screen/changes' {
  interface ChangingRecords {
    /** Known by their uid. `display_name` is what the person calls them. */
    person: { followed: boolean, remark_name: string, display_name: string }
  }
}

/** How a row with somebody's name takes what is announced of them. */
export const followPerson = <Row extends { uid: string, name: string, followed: boolean }>(row: Row, { id, change }: RecordChange<'person'>): Row =>
  row.uid === id && change ? { ...row, followed: change.followed ?? row.followed, name: change.display_name || row.name } : row

/** Follows somebody, or no longer, on every page that shows them. */
export const follow = ({ uid, followed }: { uid: Id, followed: boolean }) => turn(`person ${uid}`, {
  show: () => announceChange('person', uid, { followed: !followed }),
  showBack: () => announceChange('person', uid, { followed }),
  send: async () => toast((await followUser(uid, { action: followed ? 1 : 0 })).message || '操作成功'),
})
