import { getWebOrigin } from '@/platform/device'
import { buildUrl } from '@/platform/pages'
import { HTTP_REQUEST_URL } from '@/session/config'

/** Leads to the app's home, and tells it who has sent the visitor. */
export const buildReferralLink = (uid: string | number) => (HTTP_REQUEST_URL || getWebOrigin()) + buildUrl('/pages/index/newIndex', { spid: uid })
