/** Where the server keeps files of its own. */
const FOLDERS = /(["'(])(\\?\/(?:uploads|static\\?\/(?:images|diy))\\?\/)/g

/**
 * In an installed app the page comes from the phone and not from the server: there, a file that the server names by its
 * path alone would be looked for in the phone. Answers how to read what comes from this address.
 */
export function findServerFiles(from: string): (text: string) => string {
  const { origin } = /^(?:http|ws)s?:/.test(from) ? new URL(from.replace(/^ws/, 'http')) : {}
  if (!origin || origin === globalThis.location?.origin) return text => text
  return text => text.replaceAll(FOLDERS, `$1${origin}$2`)
}
