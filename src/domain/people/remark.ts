import { saveContactRemarkName } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { announceChange } from '@/screen/changes'

declare module '@/platform/events' {
  interface AppEvents {
    /** The person calls somebody by another name now; both ids are that of the other one. */
    contactRemarkNameUpdated: { contact_uid: Id, uid: Id, remark_name: string, display_name: string }
  }
}

/** What the person calls somebody; empty for how they call themselves. Every page that shows them hears of it. */
export async function saveRemark(uid: Id, remark: string) {
  const { data, message } = await saveContactRemarkName({ contact_uid: Number(uid), remark_name: remark })
  const remark_name = data?.remark_name ?? remark
  const display_name = data?.display_name || remark_name || data?.nickname || ''
  announceChange('person', uid, { remark_name, display_name })
  emitAppEvent('contactRemarkNameUpdated', { contact_uid: uid, uid, remark_name, display_name })
  return { remark_name, display_name, message }
}
