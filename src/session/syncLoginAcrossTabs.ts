import { nextTick } from 'vue'
import { navigation, topPage } from '@/platform/pages'
import { Cache, EXPIRES_TIME, getStoredUid, LOGIN_STATUS } from './cache'
import { DEFAULT_HOME_URL } from './loginReturn'
import { checkLogin } from './loginState'
import { useAppStore } from './store'
import { acceptNewOwner, hasUserSwitched } from './userStorage'

/**
 * The tabs of a browser share one login. Applies a change that another tab has made. Returns nothing if there is none,
 * otherwise a promise to wait for, because the previous user's pages have to close first.
 */
export function syncLoginAcrossTabs(): Promise<void> | undefined {
  const { token, uid } = useAppStore()
  const storedUid = getStoredUid()
  const storedToken = Cache.getText(LOGIN_STATUS)
  const isUnchanged = storedToken === (token ?? '') && (storedUid === undefined || String(storedUid) === String(uid))
  return isUnchanged && !hasUserSwitched() ? undefined : applyStoredLogin()
}

async function applyStoredLogin() {
  if (hasUserSwitched()) {
    const { route, url } = topPage()!
    // Except for tabs, any page can be about the previous user's own affairs, such as a private chat.
    await navigation.relaunch(route.tab ? url : DEFAULT_HOME_URL)
    await nextTick() // closing pages still save the previous user's drafts, which are dropped until `acceptNewOwner`
    acceptNewOwner()
  }
  const store = useAppStore()
  const token = Cache.getText(LOGIN_STATUS)
  if (!token) return store.LOGOUT()
  store.LOGIN({ token, expires_time: Cache.get<number>(EXPIRES_TIME) })
  const uid = getStoredUid()
  if (uid !== undefined) store.SETUID(uid)
  checkLogin() // restores the stored record of the user
}
