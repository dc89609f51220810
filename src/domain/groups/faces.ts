import { getGroupMemberList } from '@/api/groups'
import type { Group } from './group'
import { readMembers } from './members'

/** Avatars for a group's picture: its members', or else its own. Sends a request only when the record has neither. */
export async function findFaces({ id, faces, avatar }: Group, limit = 9): Promise<readonly string[]> {
  if (faces.length) return faces.slice(0, limit)
  if (avatar || !id) return [avatar].filter(Boolean)
  try {
    const { data } = await getGroupMemberList(id, 1, limit)
    return readMembers(data.list).map(member => member.avatar).filter(Boolean)
  } catch (error) {
    console.info('[groups] no faces for this group', error)
    return []
  }
}
