/** The company's own website. */
export const SITE_HOST = import.meta.env.VITE_SITE_HOST

/** The hosts that open inside the app: its own, and those for payments and logins. */
const WEB_VIEW_HOSTS = [
  SITE_HOST,
  ...(import.meta.env.VITE_WEB_VIEW_HOSTS ?? '')
    .split(',')
    .map(host => host.trim())
    .filter(Boolean),
]

/**
 * Returns the URL if it uses HTTPS, contains no user name, and its host or a parent domain is allowed. Otherwise
 * returns nothing.
 */
export function normalizeExternalUrl(
  url: unknown,
  { allowedHosts = WEB_VIEW_HOSTS }: { allowedHosts?: readonly string[] } = {},
) {
  try {
    const { protocol, hostname, username, href } = new URL(String(url))
    const isAllowed = allowedHosts.some(host => `.${hostname}`.endsWith(`.${host.toLowerCase()}`))
    return protocol === 'https:' && !username && isAllowed ? href : undefined
  } catch {
    return undefined // not an absolute URL
  }
}
