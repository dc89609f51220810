import { getUserInfo } from '@/api/profile'
import { Cache, USER_INFO } from '@/session/cache'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'

/** The person's record as the server has it now is the one that all screens show. */
export function keepUser(user: UserInfo) {
  const store = useAppStore()
  store.SETUID(user.uid!)
  store.UPDATE_USERINFO(user)
  Cache.set(USER_INFO, user)
}

export async function refreshUser() {
  const { data } = await getUserInfo()
  keepUser(data)
}
