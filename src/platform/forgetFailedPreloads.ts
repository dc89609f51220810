/**
 * Lets scripts load that the server didn't have at first. On iPhones, each import of a preloaded script gets the reply
 * to the preload, even a 404. Any other request for the URL makes the browser forget that reply.
 */
export function forgetFailedPreloads() {
  document.addEventListener(
    'error',
    ({ target }) => {
      if (target instanceof HTMLLinkElement && target.rel === 'modulepreload')
        fetch(target.href).catch(() => {
          /* offline */
        })
    },
    { capture: true },
  )
}
