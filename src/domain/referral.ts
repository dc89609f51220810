import { spread } from '@/api/config'
import { getAuthSessionSnapshot } from '@/session/authSession'
import { hasAppPrivacyConsent } from '@/session/consent'
import { userStorage } from '@/session/userStorage'

/** Stores the id of the user who shared the link. It is sent with the next login, or at once for signed-in users. */
export function bindReferral(referrer: number | string | undefined, isSignedIn: boolean) {
  const isOwnLink = String(referrer) === getAuthSessionSnapshot().uid
  if (!referrer || isOwnLink || !hasAppPrivacyConsent()) return
  userStorage('spread').set(referrer)
  if (isSignedIn) spread(referrer).catch(console.warn)
}
