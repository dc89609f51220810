import { spread } from '@/api/config'
import { Cache } from '@/session/cache'
import { hasAppPrivacyConsent } from '@/session/consent'

/** Remembers who brought the person here: a login sends it along, and who is signed in already tells it now. */
export function bindReferral(referrer: number | string | undefined, isLogin: boolean) {
  if (!referrer || !hasAppPrivacyConsent()) return
  Cache.set('spread', referrer)
  if (isLogin) spread(referrer).catch(console.warn)
}
