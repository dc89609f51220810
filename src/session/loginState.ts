import { toast } from '@/platform/feedback'
import { navigation, pages } from '@/platform/pages'
import { getToldTime } from '@/platform/serverTime'
import { Cache, EXPIRES_TIME, LOGIN_STATUS, STATE_R_KEY, USER_INFO } from './cache'
import { getCurrentLoginBackUrl, getLoginBackUrl, getSafeLoginBackUrl, isAuthFlowPagePath, LOGIN_BACK_URL_KEY } from './loginReturn'
import { useAppStore } from './store'
import type { UserInfo } from './store'

/**
 * Whether a valid login is stored; it is back in the store then, with the person's own record. The phone's clock doesn't
 * end it, for it may be days off: until the server has told the time, its first answer says whether the login is over.
 */
export function checkLogin() {
  const store = useAppStore()
  const token = Cache.getText(LOGIN_STATUS)
  const end = Number(Cache.get(EXPIRES_TIME)) || 0
  if (!token || !end || end * 1000 < getToldTime()) {
    for (const key of [LOGIN_STATUS, EXPIRES_TIME, USER_INFO, STATE_R_KEY]) Cache.clear(key)
    if (store.token) store.LOGOUT()
    return false
  }
  store.UPDATE_LOGIN(token)
  const user = Cache.get<UserInfo>(USER_INFO, true)
  // After a change of account the stored record may still be the former person's.
  if (user && String(user.uid) === String(store.uid)) store.UPDATE_USERINFO(user)
  return true
}

/** Ends the session and asks for a login that leads back here, or to the given address. */
export function toLogin(backUrl?: string) {
  useAppStore().LOGOUT()
  explainLogin()
  const wanted = getLoginBackUrl(getCurrentLoginBackUrl(pages.value), backUrl)
  const target = isAuthFlowPagePath(wanted) ? getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY)) : wanted
  Cache.set(LOGIN_BACK_URL_KEY, target)
  navigation.push('/pages/users/login/index').catch(console.warn)
}

/** Who was signed in until now learns why the login page comes. */
export function explainLogin() {
  if (useAppStore().userInfo?.uid !== undefined) toast('登录已失效，请重新登录')
}
