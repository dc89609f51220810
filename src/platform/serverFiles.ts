/** The server's folders for its own files. */
const FOLDERS = /(["'(])(\\?\/(?:uploads|static\\?\/(?:images|diy))\\?\/)/g

/**
 * In an installed app, the page comes from the phone. There, a path without a host would point to the phone instead of the server.
 * Returns a function that adds the host to such paths in a text from this address.
 */
export function findServerFiles(from: string): (text: string) => string {
  const { origin } = /^(?:http|ws)s?:/.test(from) ? new URL(from.replace(/^ws/, 'http')) : {}
  if (!origin || origin === globalThis.location?.origin) return text => text
  return text => text.replaceAll(FOLDERS, `$1${origin}$2`)
}
