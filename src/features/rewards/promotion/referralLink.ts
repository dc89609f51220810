import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages'
import { HTTP_REQUEST_URL } from '@/session/config'

/** Link to the app's home with the user's referral id. The server also hosts the web app. */
export const buildReferralLink = (uid: string | number) => (HTTP_REQUEST_URL || getWebOrigin()) + buildUrl('/pages/index/newIndex', { spid: uid })
