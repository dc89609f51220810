import { shallowReactive } from 'vue'
import { recordOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { normalizeAvatarMembers } from '@/domain/groups/group'
import { getChatListGroupId } from '@/domain/messages/chat'

/** The members' pictures that stand for a group. A message doesn't bring them, but its conversation does, right behind it. */
const faces = shallowReactive(new Map<string, string[]>())

export const facesOf = (groupId: number) => faces.get(String(groupId)) ?? []

export function rememberFaces(update: Fields) {
  const pictures = normalizeAvatarMembers(recordOf(recordOf(update, 'item'), 'group'))
  if (pictures.length) faces.set(String(getChatListGroupId(update)), pictures)
}
