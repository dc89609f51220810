import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { pages } from '@/platform/pages'
import { pathOf } from '@/platform/pages/address'
import { Cache } from '@/session/cache'
import { continueAfterLogin, needsProfileCompletion } from '@/session/continueAfterLogin'
import { DEFAULT_HOME_URL, getCurrentLoginBackUrl, getSafeLoginBackUrl, LOGIN_BACK_URL_KEY } from '@/session/loginReturn'
import { useAppStore } from '@/session/store'

/** Who is signed in without a name and a picture gives them first. */

export const SPLASH_PATH = '/pages/guide/index'

let checking = false
let checkedUid: unknown

/** Where to go on when the profile is complete. */
function getProfileCompletionTarget() {
  const remembered = getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY), '')
  if (remembered) return remembered
  const here = getCurrentLoginBackUrl(pages.value)
  return pathOf(here) === SPLASH_PATH ? DEFAULT_HOME_URL : getSafeLoginBackUrl(here)
}

const openProfileCompletion = (target = getProfileCompletionTarget()) =>
  continueAfterLogin(useAppStore().userInfo, target, { cache: Cache })

/** Opens the profile page when it is due. The server is asked once per person and run. */
export async function ensureProfileCompletionGate() {
  const store = useAppStore()
  if (!store.token || checking) return
  if (needsProfileCompletion(store.userInfo)) return void openProfileCompletion()
  const uid = store.uid ?? store.userInfo?.uid
  if (uid && uid === checkedUid) return

  const { token } = store
  checking = true
  try {
    const { data: user } = await fetchOwnRecord()
    if (token !== store.token) return
    checkedUid = user.uid
    if (needsProfileCompletion(user)) openProfileCompletion()
  } catch (error) {
    console.warn('[ProfileCompletion] 获取用户资料状态失败:', error)
  } finally {
    checking = false
  }
}

/** `true` when the profile comes first: it has been opened then, and leads on to the address. */
export function guardProfileCompletionNavigation(url: string) {
  const { token, userInfo } = useAppStore()
  if (!token || !needsProfileCompletion(userInfo)) return false
  openProfileCompletion(getSafeLoginBackUrl(url))
  return true
}
