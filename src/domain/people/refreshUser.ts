import { USER_INFO } from '@/session/cache'
import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'

/** Other screens read the record under both names. */
const copies = [personal(USER_INFO), personal('userInfo')]

/** The person's record as the server has it now is the one that all screens show. Only for an answer that belongs to the present login. */
export function keepUser(user: UserInfo) {
  const store = useAppStore()
  store.SETUID(user.uid!)
  store.UPDATE_USERINFO(user)
  for (const copy of copies) copy.set(user)
}
