import { forgetCoveredPages } from '@/platform/pages'
import { isKeptForAnother } from './personalStore'
import { useAppStore } from './store'
import type { UserInfo } from './store'

/** What every kind of login answers. */
export interface LoginResult {
  token: string
  /** How long the login is good for, in seconds; an hour when it isn't said. */
  exp?: number
  /** When it ends, in seconds since 1970. */
  expires_time?: number
  user: UserInfo
}

/** Puts a new login in place. Of a former person nothing stays, the pages included that they left open. Answers whether there was one. */
export function commitLogin({ token, exp, expires_time, user }: LoginResult) {
  const store = useAppStore()
  store.LOGIN({ token, time: exp || 3600, expires_time })
  if (user?.uid == null) return false
  const isSomebodyElse = isKeptForAnother(user.uid)
  store.SETUID(user.uid)
  store.UPDATE_USERINFO(user)
  if (isSomebodyElse) forgetCoveredPages()
  return isSomebodyElse
}
