import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages/address'
import { HTTP_REQUEST_URL } from '@/session/config'

export interface Shared {
  /** `goods` and `buys` are listings, `sps` any other record; everything else shares the page itself. */
  type: string
  id?: number | string
  /** The listing's own fields. */
  details?: { uid?: number | string, title?: string, store_name?: string, main_img?: string, image?: string }
  /** The query of the page that shows the listing. */
  options?: Record<string, unknown>
}

/** Who opens the link lands on a page that leads on to this one, in the app if it is there. */
export function buildLandingLink({ type, id = 0, details, options }: Shared, path: string) {
  const isListing = type === 'goods' || type === 'buys'
  return (HTTP_REQUEST_URL || getWebOrigin()) + buildUrl('/pages/share/index', {
    id: isListing || type === 'sps' ? id : undefined,
    type,
    path: path.replace(/^\//, ''),
    options: isListing ? JSON.stringify({ ...options, uid: details?.uid }) : undefined,
  })
}
