import { onNetworkChange } from '@/platform/network'
import { RETRY_DELAYS } from '@/screen/useReload'

/**
 * For a request that no page repeats, such as those of the start. Runs `retry` once, when the network is back or after
 * a delay. The delay grows with the number of failures before, and finally only the network counts.
 */
export function retryLater(retry: () => unknown, failureCount: number) {
  const delay = RETRY_DELAYS[failureCount]
  const timer = delay === undefined ? undefined : setTimeout(run, delay)
  const stopListening = onNetworkChange(online => {
    if (online) run()
  })
  function run() {
    clearTimeout(timer)
    stopListening()
    retry()
  }
}
