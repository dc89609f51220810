import { watch } from 'vue'
import { useLoad } from '@/screen/useLoad'
import type { Room } from './room'

/**
 * Loads the record of the other party. Retries whenever the room becomes visible until there is one; with `everyTime`,
 * reloads it on every return.
 */
export function useOther<Other>(room: Room, ask: () => Promise<{ data: Other }>, everyTime = false) {
  const other = useLoad(ask, { lazy: true })
  watch(() => room.visible, (visible) => { if (visible && (everyTime || !other.data)) void other.reload({ silent: true }) }, { immediate: true })
  return other
}
