import { computed, inject, provide, shallowRef, watch } from 'vue'
import type { ComputedRef, InjectionKey } from 'vue'
import { getContactDetail } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readContact } from '@/domain/people/contact'
import type { Contact } from '@/domain/people/contact'
import { useAppEvent } from '@/platform/events'
import { useCurrent } from '@/screen/useCurrent'
import type { Room } from '../room'

/** What the person has noted about whom they talk with. */
interface ContactNotes {
  uid: Id
  /** As the server has it; nothing until it is there. */
  record: Readonly<ComputedRef<Fields | undefined>>
  contact: Readonly<ComputedRef<Contact | undefined>>
  load: () => Promise<void>
  /** What the person has just saved. */
  merge: (changes: unknown) => void
}

const key: InjectionKey<ContactNotes> = Symbol('contact')

/** The record in an answer, in whatever it is wrapped. */
function unwrap(data: unknown): Fields | undefined {
  const known = ['contact_uid', 'tags', 'reliability_score', 'remark', 'remark_name', 'display_name']
  if (!isRecord(data) || known.some(name => name in data)) return isRecord(data) ? data : undefined
  return unwrap(data.data)
}

const tagFields = ['selected_tags', 'contact_tags', 'profile_tags', 'user_tags', 'tags', 'tag_list']

/** The first list of tags that has any. */
const tagsIn = (record: Fields) => [...valuesOf(record, ...tagFields), ...valuesOf(recordOf(record, 'user'), ...tagFields)]
  .find(tags => Array.isArray(tags) && tags.length) ?? []

export function provideContact(room: Room) {
  const uid = room.chat.kind === 'private' ? room.chat.uuid : 0
  const record = shallowRef<Fields>()
  const current = useCurrent()
  const merge = (changes: unknown) => { record.value = { ...record.value, ...unwrap(changes) } }

  async function load() {
    const isWanted = current.begin()
    try {
      const { data } = await getContactDetail(uid)
      if (isWanted()) record.value = unwrap(data) ?? record.value
    } catch (error) {
      console.info('[chat] nothing is noted about this person', error)
    }
  }

  watch(() => room.visible, (visible) => { if (visible) void load() }, { immediate: true })
  useAppEvent('socket_open', () => { if (!record.value) void load() })
  useAppEvent('contactRemarkNameUpdated', ({ contact_uid, remark_name, display_name }) => {
    if (String(contact_uid) === String(uid)) merge({ remark_name, display_name })
  })

  const contact = computed(() => record.value && readContact({ contact_uid: uid, ...record.value, tags: tagsIn(record.value) }))
  provide(key, { uid, record: computed(() => record.value), contact, load, merge })
}

export const useContact = () => inject(key)!
