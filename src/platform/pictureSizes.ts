const HOSTS = (import.meta.env?.VITE_PICTURE_HOSTS ?? '').split(',').map(host => host.trim()).filter(Boolean)

/** In px, from a face in a list to a whole screen. */
const WIDTHS = [120, 360, 540, 750, 1170]

/** For `srcset`: the object storage makes pictures as wide as they are shown. Nothing for a picture that is kept elsewhere. */
export function sizesOf(address: string, hosts: readonly string[] = HOSTS) {
  if (address.includes('?') || !hosts.some(host => address.startsWith(`https://${host}/`))) return undefined
  const [file] = address.split('#')
  return WIDTHS.map(width => `${file}?x-oss-process=image/resize,w_${width} ${width}w`).join(', ')
}
