import { computed, ref, watch } from 'vue'
import { isLocalCopy } from '@/domain/messages/message'
import type { Room } from './room'

/** Milliseconds that the first messages wait for the views above the list, which would push them down. */
const HEADER_TIMEOUT = 300

/** Whether a skeleton stands in place of the messages, because the first ones or the views above them still load. */
export function useInitialLoading(room: Room) {
  /**
   * No message has loaded yet. Undelivered ones don't count: they are stored on the phone, and appear together with the
   * history. After a failure they are visible, and stay so while it loads again.
   */
  const waitsForMessages = computed(() => {
    if (room.historyState !== 'loading') return false
    const { entries } = room.timeline
    const hasOnlyUndelivered = entries.every(entry => isLocalCopy(entry) && entry.undelivered)
    return !entries.length || (hasOnlyUndelivered && !room.historyError)
  })

  const waitsForHeader = ref(room.historyState === 'loading')
  const stopWaitingForHeader = () => {
    waitsForHeader.value = false
  }
  watch([waitsForMessages, () => room.isHeaderLoading], ([stillWaitsForMessages, isHeaderLoading], _, onCleanup) => {
    if (stillWaitsForMessages || !waitsForHeader.value) return
    if (!isHeaderLoading) return stopWaitingForHeader()
    const timer = setTimeout(stopWaitingForHeader, HEADER_TIMEOUT)
    onCleanup(() => clearTimeout(timer))
  })

  return computed(() => waitsForMessages.value || (waitsForHeader.value && room.isHeaderLoading))
}
