import { closeCoveredPages } from '@/platform/pages'
import { useAppStore } from './store'
import type { UserInfo } from './store'
import { holdsDataOfAnotherUser } from './userStorage'

/** The reply to every kind of login. */
export interface LoginResult {
  token: string
  /** Seconds until the login expires. An hour if missing. */
  exp?: number
  /** When the login expires, in seconds since 1970. */
  expires_time?: number
  user: UserInfo
}

/**
 * Stores a new login. If the phone holds another user's data, removes it, closes their covered pages and returns
 * `true`.
 */
export function commitLogin({ token, exp, expires_time, user }: LoginResult) {
  const store = useAppStore()
  store.LOGIN({ token, time: exp || 3600, expires_time })
  if (user?.uid == null) return false
  const isOtherUser = holdsDataOfAnotherUser(user.uid)
  store.SETUID(user.uid) // removes another user's data
  store.UPDATE_USERINFO(user)
  if (isOtherUser) closeCoveredPages()
  return isOtherUser
}
