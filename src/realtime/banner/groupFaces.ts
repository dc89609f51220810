import { shallowReactive } from 'vue'
import type { ConversationUpdate } from '@/api/frames'

/** The members' pictures that stand for a group. A message doesn't bring them, but its conversation does, right behind it. */
const faces = shallowReactive(new Map<string, string[]>())

export const facesOf = (groupId: number) => faces.get(String(groupId)) ?? []

export function rememberFaces({ item }: ConversationUpdate) {
  const pictures = item?.group_avatar_members?.slice(0, 9)
  if (pictures?.length) faces.set(String(item?.group_id), pictures)
}
