import type { Id } from '@/api/parameters'
import type { Fields } from '@/domain/fields'
import { getChatListGroupId } from '@/domain/messages/chat'
import { useAppEvent } from '@/platform/events'

/**
 * Runs when a group should be looked at again: somebody came or went, rights or settings are others now, the server has
 * refused something, or the line was broken and may have missed any of that.
 */
export function onGroupChange(groupId: () => Id | undefined, look: () => unknown) {
  const isOurs = (payload: Fields) => String(getChatListGroupId(payload)) === String(groupId())
  useAppEvent('group_update', (payload) => { if (!getChatListGroupId(payload) || isOurs(payload)) look() })
  useAppEvent('chat', (message) => { if (message.is_system === 1 && isOurs(message)) look() })
  useAppEvent('socket_open', look)
}
