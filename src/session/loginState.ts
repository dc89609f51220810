import { toast } from '@/platform/feedback'
import { navigation, pages } from '@/platform/pages'
import { getLastServerTime } from '@/platform/serverTime'
import { Cache, EXPIRES_TIME, LOGIN_STATUS, STATE_R_KEY, USER_INFO } from './cache'
import { readAs } from './coerceReply'
import {
  getCurrentLoginBackUrl,
  getLoginBackUrl,
  getSafeLoginBackUrl,
  isAuthFlowPagePath,
  LOGIN_BACK_URL_KEY,
} from './loginReturn'
import { useAppStore } from './store'
import type { UserInfo } from './store'

/**
 * Whether a valid login is stored. If so, restores it and the user's record. The phone's clock can be days off, so only
 * a time that the server has sent ends a login. Before the first reply, the stored login counts as valid; that reply
 * then says whether it has expired.
 */
export function checkLogin() {
  const store = useAppStore()
  const token = Cache.getText(LOGIN_STATUS)
  const expiresAt = Number(Cache.get(EXPIRES_TIME)) || 0
  if (!token || !expiresAt || expiresAt * 1000 < getLastServerTime()) {
    for (const key of [LOGIN_STATUS, EXPIRES_TIME, USER_INFO, STATE_R_KEY]) Cache.clear(key)
    if (store.token) store.LOGOUT()
    return false
  }
  store.UPDATE_LOGIN(token)
  // An older version of the app may have stored it as the server wrote it, or as JSON text.
  const user = readAs<UserInfo | undefined>(Cache.get(USER_INFO, true))
  // After an account change, the stored record may still be the previous user's.
  if (user && String(user.uid) === String(store.uid)) store.UPDATE_USERINFO(user)
  return true
}

/** Ends the login and opens the login page, which then returns to this page or to the given address. */
export function toLogin(backUrl?: string) {
  useAppStore().LOGOUT()
  showLoginExpired()
  const requestedUrl = getLoginBackUrl(getCurrentLoginBackUrl(pages.value), backUrl)
  // A login page is no return address. It keeps the one that is already stored.
  const target = isAuthFlowPagePath(requestedUrl) ? getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY)) : requestedUrl
  Cache.set(LOGIN_BACK_URL_KEY, target)
  navigation.push('/pages/users/login/index').catch(console.warn)
}

/**
 * Says why the login page opens. Silent for visitors, who have no user record. `LOGOUT` keeps the record of a user
 * whose login has expired.
 */
export function showLoginExpired() {
  if (useAppStore().userInfo?.uid !== undefined) toast('登录已失效，请重新登录')
}
