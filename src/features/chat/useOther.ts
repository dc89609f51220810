import { shallowRef, watch } from 'vue'
import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { useAppEvent } from '@/platform/events'
import { useCurrent } from '@/screen/useCurrent'
import type { Room } from './room'

/** The record of whom one is talking to. It is asked for again until it is there; `everyTime` the room comes into sight, too. */
export function useOther(room: Room, ask: () => Promise<{ data: unknown }>, everyTime = false) {
  const isHere = useCurrent().begin()
  const other = shallowRef<Fields>()

  async function load() {
    try {
      const { data } = await ask()
      if (isHere() && isRecord(data)) other.value = data
    } catch (error) {
      console.warn('[chat] the other side is not known', error)
    }
  }

  watch(() => room.visible, (visible) => { if (visible && (everyTime || !other.value)) void load() }, { immediate: true })
  useAppEvent('socket_open', () => { if (!other.value) void load() })
  return other
}
