import { forgetCoveredPages } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { forgetPerson } from './forgetPerson'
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

/**
 * Puts a new login in place. Nothing of a former person stays: neither the stored record, which `checkLogin` would
 * bring back, nor counters, an unsent post or the pages that were left open.
 */
export function commitLogin({ token, exp, expires_time, user }: LoginResult) {
  const store = useAppStore()
  const former = [store.uid, store.userInfo?.uid, storage.getRecord<UserInfo>('userInfo')?.uid]
  store.LOGIN({ token, time: exp || 3600, expires_time })
  if (user?.uid == null) return
  if (former.some(uid => uid != null && String(uid) !== String(user.uid))) {
    forgetPerson()
    forgetCoveredPages()
  }
  store.SETUID(user.uid)
  store.UPDATE_USERINFO(user)
}
