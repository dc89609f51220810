import { ref, watch } from 'vue'
import type { BrokerageLevel } from '@/api/rewards'
import { userStorage } from '@/session/userStorage'

/** Whether the user has reached a new level since the last visit. The page resets it. */
export function useRise(key: string, level: () => BrokerageLevel | undefined) {
  const storedLevel = userStorage(key)
  const risen = ref(false)
  watch(level, (newLevel) => {
    if (!newLevel) return
    const previousLevel = storedLevel.get<number>()
    risen.value ||= previousLevel !== undefined && newLevel.brokerage_level > previousLevel
    if (previousLevel !== newLevel.brokerage_level) storedLevel.set(newLevel.brokerage_level)
  }, { immediate: true })
  return risen
}
