/** Where the server keeps files of its own. */
const FOLDERS = /(["'(])(\\?\/(?:uploads|static\\?\/(?:images|diy))\\?\/)/g

/**
 * In an installed app the page comes from the phone and not from the server: there, a file that the server names by its
 * path alone would be looked for in the phone. `text` is an answer as it came, `from` the address that it came from.
 */
export function withServerFiles(text: string, from: string) {
  if (!/^(?:http|ws)s?:/.test(from)) return text
  const { origin } = new URL(from.replace(/^ws/, 'http'))
  return origin === globalThis.location?.origin ? text : text.replaceAll(FOLDERS, `$1${origin}$2`)
}
