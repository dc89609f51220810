import type { PublicUserProfile } from '@/api/profile'
import { getUserDisplayName } from '@/domain/people/names'
import { removeDuplicateTags } from '@/domain/tags/tag'

/** The user's wishes, second-hand goods and posts. */
type UserTab = 'buy' | 'goods' | 'sps'

const isTab = (tab?: string): tab is UserTab => tab === 'buy' || tab === 'goods' || tab === 'sps'

/** Links use one of two names for the tab. Links from the community (`sq`) open the posts. */
export function getInitialTab(query: { tab?: string; publishType?: string; from?: string }): UserTab {
  const requestedTab = query.tab || query.publishType
  if (isTab(requestedTab)) return requestedTab
  return query.from === 'sq' ? 'sps' : 'buy'
}

/** On their own page, users see their nickname. */
export const getUserName = (profile: PublicUserProfile, isOwn: boolean) =>
  (isOwn && profile.nickname) || getUserDisplayName(profile)

/** The tags that the viewer has given this user replace the user's own. */
export const normalizeProfileTags = ({
  contact_tags,
  profile_tags,
}: Pick<PublicUserProfile, 'contact_tags' | 'profile_tags'>) =>
  removeDuplicateTags(contact_tags.length ? contact_tags : profile_tags)
