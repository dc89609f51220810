import { nextTick } from 'vue'
import { navigation, topPage } from '@/platform/pages'
import { Cache, EXPIRES_TIME, getStoredUid, LOGIN_STATUS } from './cache'
import { DEFAULT_HOME_URL } from './loginReturn'
import { checkLogin } from './loginState'
import { acceptNewOwner, hasChangedHands } from './personalStore'
import { useAppStore } from './store'

/**
 * The tabs of a browser share one login. When another tab has changed it, this one follows. Answers nothing when there
 * is nothing to do; otherwise what to wait for, since the former person's pages have to be gone first.
 */
export function followForeignLogin(): Promise<void> | undefined {
  const { token, uid } = useAppStore()
  const storedUid = getStoredUid()
  const isKnown = Cache.getText(LOGIN_STATUS) === (token ?? '') && (storedUid === undefined || String(storedUid) === String(uid))
  return isKnown && !hasChangedHands() ? undefined : follow()
}

async function follow() {
  if (hasChangedHands()) {
    const { route, url } = topPage()!
    await navigation.relaunch(route.login ? DEFAULT_HOME_URL : url)
    await nextTick() // what the pages keep when they close is still the former person's, and reaches nobody
    acceptNewOwner()
  }
  const store = useAppStore()
  const token = Cache.getText(LOGIN_STATUS)
  if (!token) return store.LOGOUT()
  store.LOGIN({ token, expires_time: Cache.get<number>(EXPIRES_TIME) })
  const uid = getStoredUid()
  if (uid !== undefined) store.SETUID(uid)
  checkLogin()
}
