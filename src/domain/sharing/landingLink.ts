import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages/address'
import { HTTP_REQUEST_URL } from '@/session/config'

/** A page to share, or a record that it shows. */
export interface SharedPage {
  /** `goods` and `buys` are listings, `sps` is any other record. Other values share the page itself. */
  type: string
  id?: number | string
  /** Fields of the listing. */
  details?: { uid?: number | string, title?: string, store_name?: string, main_img?: string, image?: string }
  /** Query of the listing's page. */
  options?: Record<string, unknown>
}

/** Builds a link to the landing page, which opens the shared page in the app if it is installed. */
export function buildLandingLink({ type, id = 0, details, options }: SharedPage, path: string) {
  const isListing = type === 'goods' || type === 'buys'
  return (HTTP_REQUEST_URL || getWebOrigin()) + buildUrl('/pages/share/index', {
    id: isListing || type === 'sps' ? id : undefined,
    type,
    path: path.replace(/^\//, ''),
    options: isListing ? JSON.stringify({ ...options, uid: details?.uid }) : undefined,
  })
}
