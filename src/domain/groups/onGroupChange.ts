import type { Id } from '@/api/parameters'
import { useAppEvent } from '@/platform/events'

/**
 * Runs when a group should be looked at again: somebody came or went, rights or settings are others now, the server has
 * refused something, or the line was broken and may have missed any of that.
 */
export function onGroupChange(groupId: () => Id | undefined, look: () => unknown) {
  const isOurs = (id?: Id) => String(id) === String(groupId())
  useAppEvent('group_update', ({ group_id }) => { if (!group_id || isOurs(group_id)) look() })
  useAppEvent('chat', ({ is_system, group_id }) => { if (is_system === 1 && isOurs(group_id)) look() })
  useAppEvent('socket_open', look)
}
