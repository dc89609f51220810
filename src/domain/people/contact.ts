import { firstNonEmptyText, firstPresent, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { getUserDisplayName } from './names'

/** Somebody in the person's address book. */
export interface Contact {
  uid: string
  name: string
  avatar: string
  tags: readonly string[]
  /** 0 to 5 stars. */
  reliability: number
}

/** Answers nothing for a record without an id. */
export function readContact(record: unknown): Contact | undefined {
  const uid = firstNonEmptyText(...valuesOf(record, 'contact_uid', 'uid', 'uuid'))
  if (!uid || !isRecord(record)) return undefined
  return {
    uid,
    name: getUserDisplayName(record),
    avatar: firstNonEmptyText(record.avatar, record.user_avatar),
    tags: [...new Set(readTagNames(record.tags))],
    reliability: readReliability(record),
  }
}

function readTagNames(tags: unknown): string[] {
  if (Array.isArray(tags)) return tags.flatMap(readTagNames)
  if (!isRecord(tags)) return firstNonEmptyText(tags).split(/[,，、\s]+/).filter(Boolean)
  return readTagNames(firstPresent(tags.name, tags.title, tags.label, tags.text, tags.tag_name, tags.tag, tags.value))
}

const scores = ['reliable_score', 'reliability_score', 'reliability', 'reliable', 'credit_score', 'score', 'star', 'rating', 'rate']

/** Stars; a figure above five is a percentage. */
function readReliability(record: unknown) {
  const user = recordOf(record, 'user')
  const score = Number(firstPresent(...valuesOf(record, ...scores), user.reliable_score, user.reliability, user.score, user.rating)) || 0
  return Math.min(5, Math.max(0, Math.round(score > 5 ? score / 20 : score)))
}
