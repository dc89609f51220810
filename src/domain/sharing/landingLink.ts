import { buildUrl } from '@/platform/pages/address'
import { SHARE_ORIGIN } from '@/session/config'

/** A page to share, or a record that it shows. */
export interface SharedPage {
  /** `goods`: a listing on offer, `buys`: a wish, `sps`: any other record. Other values share the page itself. */
  type: string
  id?: number | string
  /** Fields of the record. `ShareSheet` reads its title and picture. */
  details?: { uid?: number | string; title?: string; store_name?: string; main_img?: string; image?: string }
  /**
   * Query of the opened page, besides the id. Not the sender's own query, which may name the comment that they were
   * replying to.
   */
  options?: Record<string, unknown>
}

/**
 * Builds a link to the landing page, a web page that opens the shared page (`path`) in the app if it is installed. The
 * API's server also hosts the landing page.
 */
export function buildLandingLink({ type, id = 0, details, options }: SharedPage, path: string) {
  const isListing = type === 'goods' || type === 'buys'
  const origin = SHARE_ORIGIN
  return (
    origin +
    buildUrl('/pages/share/index', {
      id: isListing || type === 'sps' ? id : undefined,
      type,
      path: path.replace(/^\//, ''),
      options: isListing ? JSON.stringify({ ...options, uid: details?.uid }) : undefined,
    })
  )
}
