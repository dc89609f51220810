import type { Id } from '@/api/parameters'
import { useAppEvent } from '@/platform/events'

/**
 * Runs `onChange` when the group's members, rights or settings may have changed. That includes a refused request,
 * because the user may have lost a right, and a reconnect, because events may have been missed.
 */
export function onGroupChange(groupId: () => Id | undefined, onChange: () => unknown) {
  const isThisGroup = (id?: Id) => String(id) === String(groupId())
  // The server sends `group_update`. The app emits it after a refused request, and when the user has decided who may
  // join.
  useAppEvent('group_update', ({ group_id }) => {
    if (!group_id || isThisGroup(group_id)) onChange() // without an id, it may be this group
  })
  // Most changes also appear in the chat as a system message, such as 顾南加入了群聊.
  useAppEvent('chat', ({ is_system, group_id }) => {
    if (is_system === 1 && isThisGroup(group_id)) onChange()
  })
  useAppEvent('socket_open', onChange)
}
