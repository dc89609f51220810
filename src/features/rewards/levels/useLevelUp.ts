import { ref, watch } from 'vue'
import type { BrokerageLevel } from '@/api/rewards'
import { userStorage } from '@/session/userStorage'

/** Whether the user has reached a new level since the last visit. The page sets it to false when its dialog closes. */
export function useLevelUp(key: string, level: () => BrokerageLevel | undefined) {
  const storedLevel = userStorage(key)
  const hasLevelUp = ref(false)
  watch(
    level,
    newLevel => {
      if (!newLevel) return
      const previousLevel = storedLevel.get<number>()
      hasLevelUp.value ||= previousLevel !== undefined && newLevel.brokerage_level > previousLevel
      if (previousLevel !== newLevel.brokerage_level) storedLevel.set(newLevel.brokerage_level)
    },
    { immediate: true },
  )
  return hasLevelUp
}
