/** The company's own website. */
export const SITE_HOST = import.meta.env.VITE_SITE_HOST

/** The hosts that open inside the app: its own, and those for payments and logins. */
const WEB_VIEW_HOSTS = [SITE_HOST, ...(import.meta.env.VITE_WEB_VIEW_HOSTS ?? '').split(',').map(host => host.trim()).filter(Boolean)]

/** Returns the address if it uses HTTPS and its host, or a parent domain, is allowed. */
export function normalizeExternalUrl(address: unknown, { allowedHosts = WEB_VIEW_HOSTS }: { allowedHosts?: readonly string[] } = {}) {
  try {
    const { protocol, hostname, username, href } = new URL(String(address))
    const isAllowed = allowedHosts.some(host => `.${hostname}`.endsWith(`.${host.toLowerCase()}`))
    return protocol === 'https:' && !username && isAllowed ? href : undefined
  } catch {
    return undefined // not an absolute address
  }
}
