import type { Id } from '@/api/parameters'
import { useAppEvent } from '@/platform/events'

/**
 * Runs `onChange` when a group may have changed: its members, rights or settings, after a refused request, and after a
 * reconnect, because events may have been missed.
 */
export function onGroupChange(groupId: () => Id | undefined, onChange: () => unknown) {
  const isThisGroup = (id?: Id) => String(id) === String(groupId())
  useAppEvent('group_update', ({ group_id }) => { if (!group_id || isThisGroup(group_id)) onChange() })
  useAppEvent('chat', ({ is_system, group_id }) => { if (is_system === 1 && isThisGroup(group_id)) onChange() })
  useAppEvent('socket_open', onChange)
}
