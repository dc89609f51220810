import { watch } from 'vue'
import { actionSheets } from './feedback'
import { isAppInForeground } from './lifecycle'

/** Milliseconds. How long the other app may take to report the outcome after the user has come back. */
const CALLBACK_TIMEOUT = 1500
/** Milliseconds. Earlier taps may happen before the other app has opened. */
const OPENING_TIME = 3000

/**
 * For work that another app does, such as a payment. Resolves when the user is back in this app and `work` is still
 * pending. Users who return by the app switcher, or refuse to open the other app, leave it pending for good.
 * `leaveTimeout`: also resolves if the user hasn't left the app after so many milliseconds.
 */
export function waitForSilentReturn(work: Promise<unknown>, leaveTimeout?: number) {
  return new Promise<void>(resolve => {
    const start = Date.now()
    const controller = new AbortController()
    let timer = leaveTimeout === undefined ? undefined : setTimeout(end, leaveTimeout)
    const stop = watch(
      isAppInForeground,
      isInFront => {
        clearTimeout(timer)
        timer = undefined
        if (isInFront) expectCallback()
      },
      { flush: 'sync' },
    )
    // A tap shows that the other app isn't in front, even if this one was never in the background.
    window.addEventListener(
      'pointerdown',
      () => {
        if (Date.now() - start > OPENING_TIME) expectCallback()
      },
      { capture: true, signal: controller.signal },
    )

    function expectCallback() {
      const isSimulationOpen = actionSheets.length > 0 // on the local server, the user still chooses the outcome
      if (!isSimulationOpen) timer ??= setTimeout(end, CALLBACK_TIMEOUT)
    }
    function cleanUp() {
      clearTimeout(timer)
      stop()
      controller.abort()
    }
    function end() {
      cleanUp()
      resolve()
    }
    work.then(cleanUp, cleanUp)
  })
}
