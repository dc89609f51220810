import { ref, watch } from 'vue'
import type { BrokerageLevel } from '@/api/rewards'
import { userStorage } from '@/session/userStorage'

/** Whether the user has reached a new level since the last visit. The page resets it. */
export function useRise(key: string, level: () => BrokerageLevel | undefined) {
  const seen = userStorage(key)
  const risen = ref(false)
  watch(level, (now) => {
    if (!now) return
    const before = seen.get<number>()
    risen.value ||= before !== undefined && now.brokerage_level > before
    if (before !== now.brokerage_level) seen.set(now.brokerage_level)
  }, { immediate: true })
  return risen
}
