import { spread } from '@/api/config'
import { getAuthSessionSnapshot } from '@/session/authSession'
import { hasAppPrivacyConsent } from '@/session/consent'
import { personal } from '@/session/personalStore'

/** Remembers who brought the person here: a login sends it along, and who is signed in already tells it now. */
export function bindReferral(referrer: number | string | undefined, isLogin: boolean) {
  const isOwnLink = String(referrer) === getAuthSessionSnapshot().uid
  if (!referrer || isOwnLink || !hasAppPrivacyConsent()) return
  personal('spread').set(referrer)
  if (isLogin) spread(referrer).catch(console.warn)
}
