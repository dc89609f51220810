import { watch } from 'vue'
import { useLoad } from '@/screen/useLoad'
import type { Room } from './room'

/** The record of whom one is talking to. It is asked for again until it is there; `everyTime` the room comes into sight, too. */
export function useOther<Other>(room: Room, ask: () => Promise<{ data: Other }>, everyTime = false) {
  const other = useLoad(ask, { lazy: true })
  watch(() => room.visible, (visible) => { if (visible && (everyTime || !other.data)) void other.reloadQuietly() }, { immediate: true })
  return other
}
