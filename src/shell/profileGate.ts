import { fetchOwnProfile } from '@/domain/people/ownProfile'
import { pages } from '@/platform/pages'
import { pathOf } from '@/platform/pages/address'
import { Cache } from '@/session/cache'
import { continueAfterLogin, needsProfileCompletion } from '@/session/continueAfterLogin'
import { isRefusal } from '@/session/errors'
import {
  DEFAULT_HOME_URL,
  getCurrentLoginBackUrl,
  getSafeLoginBackUrl,
  LOGIN_BACK_URL_KEY,
} from '@/session/loginReturn'
import { useAppStore } from '@/session/store'
import { retryLater } from './retryLater'

// Signed-in users without a name or an avatar have to add them, before they can open links and chats.

export const SPLASH_PATH = '/pages/guide/index'

let isChecking = false
/** The last user whose profile was requested. */
let checkedUid: unknown

/** The page that opens when the user has completed the profile. */
function getProfileCompletionTarget() {
  const storedUrl = getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY), '')
  if (storedUrl) return storedUrl
  const currentUrl = getCurrentLoginBackUrl(pages.value)
  return pathOf(currentUrl) === SPLASH_PATH ? DEFAULT_HOME_URL : getSafeLoginBackUrl(currentUrl)
}

/** `continueAfterLogin` opens the profile page, because the profile is incomplete. */
const openProfileCompletion = (target = getProfileCompletionTarget()) =>
  // The cache keeps `target` until the profile is complete.
  continueAfterLogin(useAppStore().userInfo, target, { cache: Cache })

/**
 * Opens the profile page if the profile is incomplete. Requests the profile once for each user and run of the app. A
 * failed request is repeated, because many pages read the profile from the store.
 */
export async function ensureProfileCompletionGate(failureCount = 0) {
  const store = useAppStore()
  if (!store.token || isChecking) return
  if (needsProfileCompletion(store.userInfo)) return void openProfileCompletion()
  const uid = store.uid ?? store.userInfo?.uid
  if (uid && uid === checkedUid) return

  const { token } = store
  isChecking = true
  try {
    const { data: user } = await fetchOwnProfile()
    if (token !== store.token) return
    checkedUid = user.uid
    // `fetchOwnProfile` has put the user into the store, where this reads it.
    if (needsProfileCompletion(user)) openProfileCompletion()
  } catch (error) {
    console.warn('[ProfileCompletion] 获取用户资料状态失败:', error)
    if (!isRefusal(error)) retryLater(() => ensureProfileCompletionGate(failureCount + 1), failureCount)
  } finally {
    isChecking = false
  }
}

/**
 * If the profile is incomplete, opens the profile page instead of `url`, and returns `true`. `url` opens when the
 * profile is complete.
 */
export function guardProfileCompletionNavigation(url: string) {
  const { token, userInfo } = useAppStore()
  if (!token || !needsProfileCompletion(userInfo)) return false
  openProfileCompletion(getSafeLoginBackUrl(url))
  return true
}
