import { watch } from 'vue'
import { usePage } from '@/platform/pages'
import { formatInChina } from '@/ui/formatTime'
import { useClock } from '@/ui/useClock'

/** The phone knows the server's time to three seconds: who asks too early gets yesterday's answer. */
const LATE = 5000

/**
 * Loads anew when time alone has changed what `state` answers, while somebody looks: something has ended, say. Who comes
 * back to the page finds it `fresh` anyway.
 */
export function useReloadByClock(state: (now: number) => unknown, load: () => unknown) {
  const { visible } = usePage()
  const clock = useClock()
  watch([() => state(clock.value - LATE), visible], ([now, seen], [, before]) => { if (now && seen && before) load() })
}

/** For what is counted by the day, which begins when it does in China. */
export const useNewDay = (load: () => unknown) => useReloadByClock(now => formatInChina(now).slice(0, 10), load)
