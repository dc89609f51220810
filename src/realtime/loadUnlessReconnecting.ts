import { watch } from 'vue'
import { chatSocket } from './socket'
import { waitForAppEvent } from './waitForAppEvent'

/** Milliseconds that a new connection may take to open. */
const RECONNECT_TIMEOUT = 2000

/**
 * Waits for a new connection if one is expected, as after every return to the app. Resolves with whether it has opened
 * in time. Then data that is loaded on each `socket_open` needn't be loaded again.
 */
export const waitForReconnect = async () =>
  chatSocket.isConnectionExpected && (await waitForAppEvent('socket_open', RECONNECT_TIMEOUT))

/**
 * Runs `load` at once and whenever the page becomes visible again. On a return, skips it if a new connection is about
 * to open: the page also has to load on `socket_open`, and one request is enough.
 */
export function loadUnlessReconnecting(isVisible: () => boolean, load: () => unknown) {
  watch(
    isVisible,
    async (visible, wasVisible) => {
      if (visible && (wasVisible === undefined || !(await waitForReconnect()))) load()
    },
    { immediate: true },
  )
}
