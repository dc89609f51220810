import { onAppEvent } from '@/platform/events'
import type { AppEvents } from '@/platform/events'

/** Resolves with `true` when the event is emitted, or with `false` after `timeout` milliseconds. */
export function waitForAppEvent(event: keyof AppEvents, timeout: number) {
  return new Promise<boolean>(resolve => {
    const stop = onAppEvent(event, () => finish(true))
    const timer = setTimeout(finish, timeout, false)
    function finish(wasEmitted: boolean) {
      stop()
      clearTimeout(timer)
      resolve(wasEmitted)
    }
  })
}
