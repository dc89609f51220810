import { editAvatar, getUserInfo } from '@/api/profile'
import { storage } from '@/platform/storage'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'
import { keepUser } from './signIn/refreshUser'

/** The person's own record as the server has it now; every screen that shows their name or picture follows. */
export const fetchOwnRecord = () => keep(getUserInfo, ({ data }) => data)

/** Saves only what is given: the rest of the record may have changed elsewhere. */
export const saveOwnRecord = (changes: Parameters<typeof editAvatar>[0]) =>
  keep(() => editAvatar(changes), () => ({ ...useAppStore().userInfo, ...changes }))

/** An answer for a login that is gone is handed on and otherwise forgotten. */
async function keep<Reply>(ask: () => Promise<Reply>, read: (reply: Reply) => UserInfo) {
  const session = getAuthSessionSnapshot()
  const reply = await ask()
  const user = read(reply)
  if (user?.uid != null && isSameAuthSession(session, getAuthSessionSnapshot())) {
    keepUser(user)
    storage.set('userInfo', user)
  }
  return reply
}
