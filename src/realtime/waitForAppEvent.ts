import { onAppEvent } from '@/platform/events'
import type { AppEvents } from '@/platform/events'

/** Resolves with whether the event is emitted within so many milliseconds. */
export function waitForAppEvent(event: keyof AppEvents, timeout: number) {
  return new Promise<boolean>((resolve) => {
    const stop = onAppEvent(event, () => finish(true))
    const timer = setTimeout(finish, timeout, false)
    function finish(wasEmitted: boolean) {
      stop()
      clearTimeout(timer)
      resolve(wasEmitted)
    }
  })
}
