import { computed, watchEffect } from 'vue'
import { getContactDetail } from '@/api/contacts'
import type { SavedContact } from '@/api/contacts'
import { readContact } from '@/domain/people/contact'
import { useAppEvent } from '@/platform/events'
import { createInjectionState } from '../createInjectionState'
import type { Room } from '../room'
import { usePartnerRecord } from '../usePartnerRecord'

/** What the user has noted about the other user of a private chat: a name (备注), tags and reliability. */
function createContact(room: Room) {
  const uid = room.chat.kind === 'private' ? room.chat.uuid : 0 // never 0: only private chats provide a contact
  const loadState = usePartnerRecord<SavedContact>(room, () => getContactDetail(uid), { onReturn: 'always' })
  /** The server's record. Undefined until it is loaded. */
  const record = computed(() => loadState.data)
  const isLoading = computed(() => !loadState.data && !loadState.failure)
  watchEffect(() => {
    room.isHeaderLoading = isLoading.value // `ContactCard`, above the messages, shows the record
  })
  watchEffect(() => {
    room.partnerRemark = record.value?.remark_name ?? ''
  })
  /** Applies saved changes without a reload. */
  const applyChanges = (changes?: SavedContact) => loadState.setData({ ...loadState.data, ...changes })

  useAppEvent('contactRemarkNameUpdated', ({ contact_uid, remark_name, display_name }) => {
    if (String(contact_uid) === String(uid)) applyChanges({ remark_name, display_name })
  })

  const contact = computed(() => record.value && readContact({ ...record.value, contact_uid: uid }))
  return { uid, record, contact, isLoading, reload: () => loadState.reload({ silent: true }), applyChanges }
}

export const [provideContact, useContact] = createInjectionState(createContact)
