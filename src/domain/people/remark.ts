import { saveContactRemarkName } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { announceChange } from '@/screen/changes'

declare module '@/platform/events' {
  interface AppEvents {
    /** The user changed their remark for another user. Both ids are that user's. */
    contactRemarkNameUpdated: { contact_uid: Id, uid: Id, remark_name: string, display_name: string }
  }
}

/**
 * Saves the viewer's remark for a user and updates every page that shows them. An empty remark restores the user's own
 * name.
 */
export async function saveRemark(uid: Id, remark: string) {
  const { data, message } = await saveContactRemarkName({ contact_uid: Number(uid), remark_name: remark })
  const remark_name = data?.remark_name ?? remark
  const display_name = data?.display_name || remark_name || data?.nickname || ''
  announceChange('person', uid, { remark_name, display_name })
  emitAppEvent('contactRemarkNameUpdated', { contact_uid: uid, uid, remark_name, display_name })
  return { remark_name, display_name, message }
}
