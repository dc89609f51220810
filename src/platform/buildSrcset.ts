const HOSTS = (import.meta.env?.VITE_PICTURE_HOSTS ?? '').split(',').map(host => host.trim()).filter(Boolean)

/** Pixels, from an avatar in a list to a full screen. */
const WIDTHS = [120, 360, 540, 750, 1170]

/** For `srcset`. The object storage resizes its pictures on request. Returns nothing for pictures on other servers. */
export function buildSrcset(address: string, hosts: readonly string[] = HOSTS) {
  if (address.includes('?') || !hosts.some(host => address.startsWith(`https://${host}/`))) return undefined
  const [file] = address.split('#')
  return WIDTHS.map(width => `${file}?x-oss-process=image/resize,w_${width} ${width}w`).join(', ')
}
