import { ref, watch } from 'vue'
import type { BrokerageLevel } from '@/api/rewards'
import { personal } from '@/session/personalStore'

/** Whether somebody has risen since they looked last; to be closed by the page. */
export function useRise(key: string, level: () => BrokerageLevel | undefined) {
  const seen = personal(key)
  const risen = ref(false)
  watch(level, (now) => {
    if (!now) return
    const before = seen.get<number>()
    risen.value ||= before !== undefined && now.brokerage_level > before
    if (before !== now.brokerage_level) seen.set(now.brokerage_level)
  }, { immediate: true })
  return risen
}
