import { wait } from './wait'

/** Milliseconds. The longest wait for a plug-in. */
const PLUGIN_TIMEOUT = 3000

/** Resolves with a plug-in's reply, or with nothing if it fails or doesn't reply, so that the app never hangs on it. */
export const withPluginTimeout = <Result>(reply: Promise<Result>) =>
  Promise.race([reply.catch(error => void console.warn('[phone] a plug-in failed', error)), wait(PLUGIN_TIMEOUT)])
