import { buildUrl } from '@/platform/pages'
import { SHARE_ORIGIN } from '@/session/config'

/** Link to the app's home. `spid` is the user who shares the link. */
export const buildReferralLink = (uid: string | number) =>
  SHARE_ORIGIN + buildUrl('/pages/index/newIndex', { spid: uid })
