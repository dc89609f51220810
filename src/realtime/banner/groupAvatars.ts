import { shallowReactive } from 'vue'
import type { ConversationUpdate } from '@/api/frames'

/**
 * By group id: the avatars of members, for groups without a picture. Messages don't have them, but the conversation
 * update that follows each message does.
 */
const avatarsByGroup = shallowReactive(new Map<string, string[]>())

export const getGroupAvatars = (groupId: number) => avatarsByGroup.get(String(groupId)) ?? []

export function saveGroupAvatars({ item }: ConversationUpdate) {
  const avatars = item?.group_avatar_members?.slice(0, 9) // a group's picture shows up to nine
  if (avatars?.length) avatarsByGroup.set(String(item?.group_id), avatars)
}
