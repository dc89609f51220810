import { getContactDetail, getContactTagList, saveContactTags } from '@/api/contacts'
import type { ContactTag, SavedContact } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { getProfileTagEdit, saveProfileTags } from '@/api/profile'
import type { ApiEnvelope } from '@/session/request'
import { readTags } from './tag'
import type { ProfileTag } from './tag'
import { DEFAULT_LIMITS, readContactTagOptions, readProfileTagOptions } from './tagOptions'
import type { TagOptions } from './tagOptions'

interface SaveResult {
  reply: ApiEnvelope
  /** Missing when the server doesn't return the tags. */
  savedTags?: ContactTag[]
  /** The contact whose tags were saved. */
  contact?: SavedContact
}

/** The requests of the tag editor. Those for the user's own profile and for a contact differ. */
interface TagRequests {
  /** `tag_source` of the tags that the user has added. */
  customTagSource: number
  fetchOptions: () => Promise<TagOptions>
  /** The tags that are saved now. */
  fetchSaved: () => Promise<ProfileTag[] | undefined>
  save: (tags: readonly ProfileTag[]) => Promise<SaveResult>
}

async function fetchProfileOptions() {
  const { data } = await getProfileTagEdit({ page: 1, limit: DEFAULT_LIMITS.maxCount })
  return readProfileTagOptions(data)
}

export const profileTagRequests: TagRequests = {
  customTagSource: 2,
  fetchOptions: fetchProfileOptions,
  fetchSaved: async () => (await fetchProfileOptions()).selected,
  async save(tags) {
    const reply = await saveProfileTags({
      tags: tags.map(({ tag_id, tag_name, color }) => (tag_id > 0 ? { tag_id } : { name: tag_name, color })),
    })
    return { reply, savedTags: reply.data.length ? reply.data : undefined }
  },
}

/** Without a contact, the available tags can be loaded, but nothing can be saved. */
export function createContactTagRequests(contact_uid?: Id): TagRequests {
  const fetchContact = async () => (contact_uid ? (await getContactDetail(contact_uid)).data : undefined)
  return {
    customTagSource: 3,
    async fetchOptions() {
      const [availableTags, contact] = await Promise.all([getContactTagList(), fetchContact()])
      return readContactTagOptions(availableTags.data, contact)
    },
    async fetchSaved() {
      const contact = await fetchContact()
      return contact && readTags(contact.tags)
    },
    async save(tags) {
      if (!contact_uid) throw new Error('联系人不存在')
      const reply = await saveContactTags({
        contact_uid,
        tag_ids: tags.filter(({ tag_id }) => tag_id > 0).map(({ tag_id }) => tag_id),
        custom_tags: tags.filter(({ tag_id }) => tag_id <= 0).map(({ tag_name, color }) => ({ tag_name, color })),
      })
      return { reply, savedTags: reply.data?.tags, contact: reply.data }
    },
  }
}
