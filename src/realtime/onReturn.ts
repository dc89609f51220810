import { watch } from 'vue'
import { hearsOf } from './hearsOf'
import { chatSocket } from './socket'

/** In ms: so long has a new line to open. */
const PATIENCE = 2000

/**
 * Whether a new line is there in a moment, as for everybody who comes back to the app. What is asked for on each
 * `socket_open` needn't be asked for before.
 */
export const isLineComing = async () => chatSocket.isComing && await hearsOf('socket_open', PATIENCE)

/** Runs at once, and when somebody comes back, for what `socket_open` brings anew besides: a return costs one call, not two. */
export function onReturn(isSeen: () => boolean, look: () => unknown) {
  watch(isSeen, async (seen, before) => {
    if (seen && (before === undefined || !await isLineComing())) look()
  }, { immediate: true })
}
