import { shallowReactive } from 'vue'
import type { ConversationUpdate } from '@/api/frames'

/** Avatars of the members, for groups without a picture. Messages don't have them, but the conversation update that follows does. */
const avatarsByGroup = shallowReactive(new Map<string, string[]>())

export const facesOf = (groupId: number) => avatarsByGroup.get(String(groupId)) ?? []

export function rememberFaces({ item }: ConversationUpdate) {
  const pictures = item?.group_avatar_members?.slice(0, 9)
  if (pictures?.length) avatarsByGroup.set(String(item?.group_id), pictures)
}
