/**
 * Paths in the server's folders for its own files, after a quotation mark or a bracket. In JSON, their slashes may be
 * escaped.
 */
const FILE_PATHS = /(["'(])(\\?\/(?:uploads|static\\?\/(?:images|diy))\\?\/)/g

/**
 * Adds the server's host to the paths of files in a text that came from `url`. In an installed app, the page itself
 * comes from the phone, so a path without a host would point to the phone.
 */
export function addHostToPaths(text: string, url: string) {
  // In a browser, the URL is a path without a host. `new URL` would take long for each of a busy socket's frames.
  const [, host] = /^(?:http|ws)(s?:\/\/[^/?#]+)/.exec(url) ?? []
  const origin = `http${host}` // the files of a socket's server have http addresses
  return !host || origin === globalThis.location?.origin ? text : text.replaceAll(FILE_PATHS, `$1${origin}$2`)
}
