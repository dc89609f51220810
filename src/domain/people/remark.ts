import { saveContactRemarkName } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { announceChange } from '@/screen/changes'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user has given another user a name (备注), or removed it. Both ids are the other user's. */
    contactRemarkNameUpdated: { contact_uid: Id; uid: Id; remark_name: string; display_name: string }
  }
}

/**
 * Saves the name that the viewer gives to another user (备注), and updates every page that shows this user. An empty
 * text restores the user's own name.
 */
export async function saveRemark(uid: Id, remark: string) {
  const { data, message } = await saveContactRemarkName({ contact_uid: Number(uid), remark_name: remark })
  const remark_name = data?.remark_name ?? remark
  const display_name = data?.display_name || remark_name || data?.nickname || ''
  announceChange('person', uid, { remark_name, display_name })
  emitAppEvent('contactRemarkNameUpdated', { contact_uid: uid, uid, remark_name, display_name })
  return { remark_name, display_name, message }
}
