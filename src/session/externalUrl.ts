/** The company's own website. */
export const SITE_HOST = import.meta.env.VITE_SITE_HOST

/** The sites that the app shows within itself: its own, and those that it pays and signs in with. */
const WEB_VIEW_HOSTS = [SITE_HOST, ...(import.meta.env.VITE_WEB_VIEW_HOSTS ?? '').split(',').map(host => host.trim()).filter(Boolean)]

/** Answers the address when it is a secure one on an allowed host or a sub-domain of it, and nothing otherwise. */
export function normalizeExternalUrl(address: unknown, { allowedHosts = WEB_VIEW_HOSTS }: { allowedHosts?: readonly string[] } = {}) {
  try {
    const { protocol, hostname, username, href } = new URL(String(address))
    const isAllowed = allowedHosts.some(host => `.${hostname}`.endsWith(`.${host.toLowerCase()}`))
    return protocol === 'https:' && !username && isAllowed ? href : undefined
  } catch {
    return undefined // not an absolute address
  }
}
