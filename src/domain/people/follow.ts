import { followUser } from '@/api/profile'
import type { Id } from '@/api/parameters'
import { announceChange } from '@/screen/changes'

declare module '@/screen/changes' {
  interface ChangingRecords {
    /** Known by their uid. `display_name` is what the person calls them. */
    person: { followed: boolean, remark_name: string, display_name: string }
  }
}

/** Follows somebody, or no longer. Every page that shows them knows it at once, and hears when it failed; answers the server's words. */
export async function follow(uid: Id, followed: boolean) {
  announceChange('person', uid, { followed })
  try {
    return (await followUser(uid, { action: followed ? 0 : 1 })).message
  } catch (error) {
    announceChange('person', uid, { followed: !followed })
    throw error
  }
}
