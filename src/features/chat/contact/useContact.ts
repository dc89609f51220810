import { computed, watchEffect } from 'vue'
import { getContactDetail } from '@/api/contacts'
import { isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readContact } from '@/domain/people/contact'
import { useAppEvent } from '@/platform/events'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { useOther } from '../useOther'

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

/** What the person has noted about whom they talk with. */
function createContact(room: Room) {
  const uid = room.chat.kind === 'private' ? room.chat.uuid : 0
  const loaded = useOther(room, async () => ({ data: unwrap((await getContactDetail(uid)).data) }), true)
  watchEffect(() => { room.headPending = !loaded.data && !loaded.failure })
  /** As the server has it; nothing until it is there. */
  const record = computed(() => loaded.data)
  /** For what the person has just saved. */
  const merge = (changes: unknown) => loaded.put({ ...loaded.data, ...unwrap(changes) })

  useAppEvent('contactRemarkNameUpdated', ({ contact_uid, remark_name, display_name }) => {
    if (String(contact_uid) === String(uid)) merge({ remark_name, display_name })
  })

  const contact = computed(() => record.value && readContact({ contact_uid: uid, ...record.value, tags: tagsIn(record.value) }))
  return { uid, record, contact, load: loaded.reloadQuietly, merge }
}

export const [provideContact, useContact] = shareInRoom(createContact)
