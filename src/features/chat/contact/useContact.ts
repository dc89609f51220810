import { computed, watchEffect } from 'vue'
import { getContactDetail } from '@/api/contacts'
import type { SavedContact } from '@/api/contacts'
import { readContact } from '@/domain/people/contact'
import { useAppEvent } from '@/platform/events'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { useOther } from '../useOther'

/** The user's own notes about the other user. */
function createContact(room: Room) {
  const uid = room.chat.kind === 'private' ? room.chat.uuid : 0
  const loaded = useOther<SavedContact>(room, () => getContactDetail(uid), true)
  watchEffect(() => { room.headPending = !loaded.data && !loaded.failure })
  /** The server's record. Undefined until it is loaded. */
  const record = computed(() => loaded.data)
  /** Applies saved changes without a reload. */
  const merge = (changes?: SavedContact) => loaded.put({ ...loaded.data, ...changes })

  useAppEvent('contactRemarkNameUpdated', ({ contact_uid, remark_name, display_name }) => {
    if (String(contact_uid) === String(uid)) merge({ remark_name, display_name })
  })

  const contact = computed(() => record.value && readContact({ ...record.value, contact_uid: uid }))
  return { uid, record, contact, load: () => loaded.reload({ silent: true }), merge }
}

export const [provideContact, useContact] = shareInRoom(createContact)
