import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages'
import { HTTP_REQUEST_URL } from '@/session/config'

/**
 * Link to the app's home, on the server that also hosts the web app. `HTTP_REQUEST_URL` is empty if that is the app's
 * own origin. `spid` is the user who shares the link.
 */
export const buildReferralLink = (uid: string | number) =>
  (HTTP_REQUEST_URL || getWebOrigin()) + buildUrl('/pages/index/newIndex', { spid: uid })
