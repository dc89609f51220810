const HOSTS = (import.meta.env?.VITE_PICTURE_HOSTS ?? '')
  .split(',')
  .map(host => host.trim())
  .filter(Boolean)

/** Pixels, from an avatar in a list to a full screen. */
const WIDTHS = [120, 360, 540, 750, 1170]

/**
 * Builds the `srcset` of a picture in the object storage, which resizes pictures on request. Returns nothing for
 * pictures on other servers, and for URLs that already have a query.
 */
export function buildSrcset(url: string, hosts: readonly string[] = HOSTS) {
  if (url.includes('?') || !hosts.some(host => url.startsWith(`https://${host}/`))) return undefined
  const [urlWithoutHash] = url.split('#')
  return WIDTHS.map(width => `${urlWithoutHash}?x-oss-process=image/resize,w_${width} ${width}w`).join(', ')
}
