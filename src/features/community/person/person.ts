import type { PublicUserProfile } from '@/api/profile'
import { firstNonEmptyText, isRecord, recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getUserDisplayName } from '@/domain/people/names'

type PersonTab = 'buy' | 'goods' | 'sps'

const isTab = (tab?: string): tab is PersonTab => tab === 'buy' || tab === 'goods' || tab === 'sps'

/** Links name the tab in one of two ways, and who comes from the community wants to see posts. */
export function getInitialPublishType({ tab, publishType, from }: { tab?: string, publishType?: string, from?: string }): PersonTab {
  const wanted = tab || publishType
  if (isTab(wanted)) return wanted
  return from === 'sq' ? 'sps' : 'buy'
}

/** One's own page shows how one calls oneself. */
export const nameOfPerson = (profile: PublicUserProfile, isOwn: boolean) => (isOwn && profile.nickname) || getUserDisplayName(profile)

const listsOf = (record: unknown, ...names: string[]) => names.map(name => isRecord(record) ? record[name] : undefined).filter(Array.isArray).flat()

/** What the viewer noted about the person counts more than what they say about themselves. Each tag stands once. */
export function normalizeProfileTags(profile: object): { key: string, name: string }[] {
  const user = recordOf(profile, 'user')
  const noted = [...listsOf(profile, 'contact_tags'), ...listsOf(user, 'contact_tags')]
  const own = [...listsOf(profile, 'profile_tags', 'selected_tags', 'user_tags', 'tags', 'tag_list'), ...listsOf(user, 'profile_tags', 'tags')]
  const tags = new Map<string, string>()
  for (const tag of noted.length ? noted : own) {
    const record: Fields = isRecord(tag) ? tag : { name: tag }
    const name = firstNonEmptyText(record.tag_name, record.tagName, record.name, record.title, record.label)
    const id = firstNonEmptyText(record.tag_id, record.tagId, record.id)
    const key = id ? `id_${id}` : `name_${name}`
    if (name && !tags.has(key)) tags.set(key, name)
  }
  return [...tags].map(([key, name]) => ({ key, name }))
}
