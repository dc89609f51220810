import type { ContactRecord } from '@/api/contacts'
import { removeDuplicateTags } from '@/domain/tags/tag'
import { getUserDisplayName } from './names'

/** A user in the viewer's contacts. */
export interface Contact {
  uid: string
  name: string
  avatar: string
  tags: readonly string[]
  /** 0 to 5 stars. */
  reliability: number
}

export const readContact = (record: Partial<ContactRecord>): Contact => ({
  uid: String(record.contact_uid ?? ''),
  name: getUserDisplayName(record),
  avatar: record.avatar ?? '',
  // Tags with different ids can have the same name.
  tags: [...new Set(removeDuplicateTags(record.tags ?? []).map(({ tag_name }) => tag_name.trim()))],
  reliability: toStars(record.reliability_score ?? 0),
})

/** Scores above 5 are percentages. */
const toStars = (score: number) => Math.min(5, Math.max(0, Math.round(score > 5 ? score / 20 : score) || 0))
