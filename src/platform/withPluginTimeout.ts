/** Milliseconds. The longest wait for a plug-in. */
const PLUGIN_TIMEOUT = 3000

/** Resolves with a plug-in's response, or with nothing if it fails or doesn't respond, so that the app never hangs on it. */
export const withPluginTimeout = <Result>(response: Promise<Result>) => Promise.race([
  response.catch(error => void console.warn('[phone] went on without an answer', error)),
  new Promise<undefined>((resolve) => { setTimeout(resolve, PLUGIN_TIMEOUT) }),
])
