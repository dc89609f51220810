import type { PublicUserProfile } from '@/api/profile'
import { getUserDisplayName } from '@/domain/people/names'
import { distinctTags } from '@/domain/tags/tag'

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

/** What the viewer noted about the person counts more than what they say about themselves. */
export const normalizeProfileTags = ({ contact_tags, profile_tags }: Pick<PublicUserProfile, 'contact_tags' | 'profile_tags'>) =>
  distinctTags(contact_tags.length ? contact_tags : profile_tags)
