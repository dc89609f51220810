import { saveContactRemarkName } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { firstNonEmptyText, isRecord, recordOf } from '@/domain/fields'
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
  const saved = isRecord(data) && isRecord(data.data) ? data.data : recordOf({ data }, 'data')
  const remark_name = typeof saved.remark_name === 'string' ? saved.remark_name : remark
  const display_name = firstNonEmptyText(saved.display_name, remark_name, saved.nickname, saved.user_name)
  announceChange('person', uid, { remark_name, display_name })
  emitAppEvent('contactRemarkNameUpdated', { contact_uid: uid, uid, remark_name, display_name })
  return { remark_name, display_name, message }
}
