import { getGroupMemberList } from '@/api/groups'
import type { Group } from './group'
import { readMembers } from './members'

/**
 * Returns the avatars for a group's picture: those of its members, or else its own one. Sends a request only if the
 * record has neither.
 */
export async function findGroupAvatars({ id, memberAvatars, avatar }: Group, limit = 9): Promise<readonly string[]> {
  if (memberAvatars.length) return memberAvatars.slice(0, limit)
  if (avatar || !id) return [avatar].filter(Boolean)
  try {
    const { data } = await getGroupMemberList(id, 1, limit)
    return readMembers(data.list)
      .map(member => member.avatar)
      .filter(Boolean)
  } catch (error) {
    console.info("[groups] the members' avatars could not be loaded", error)
    return []
  }
}
