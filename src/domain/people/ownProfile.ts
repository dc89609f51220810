import { computed, reactive, toRefs } from 'vue'
import { editAvatar, getUserInfo } from '@/api/profile'
import type { ExtendField } from '@/api/profile'
import { onPageShow } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import type { Loaded } from '@/screen/useLoad'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { USER_INFO } from '@/session/cache'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'
import { userStorage } from '@/session/userStorage'

/**
 * The profile of the signed-in user is stored under both keys. The app restores it from `USER_INFO`; `userInfo` is part
 * of the public interface.
 */
const storedRecords = [userStorage(USER_INFO), userStorage('userInfo')]

export const isIdentityCard = ({ type }: Pick<ExtendField, 'type'>) => type === 'id_card'

/** The number of an identity card is never stored on the phone. */
function withoutIdentityCard(user: UserInfo): UserInfo {
  if (!Array.isArray(user.extend_info)) return user
  const fields = user.extend_info as ExtendField[]
  return { ...user, extend_info: fields.map(field => (isIdentityCard(field) ? { ...field, value: '' } : field)) }
}

/** Loads the user's own record and updates it on every page that shows it. */
export const fetchOwnProfile = () =>
  storeOwnProfile(getUserInfo, ({ data }) => {
    // Otherwise a form could overwrite the real data with empty fields.
    if (data?.uid == null) throw new Error('获取用户资料失败')
    return data
  })

/** For pages that need an up-to-date record: loads it together with the page's own data, and returns that data. */
export async function withOwnProfile<Reply>(request: () => Promise<Reply>) {
  const [reply] = await Promise.all([request(), fetchOwnProfile()])
  return reply
}

/** For pages that show the record: the stored one is shown until the new one has loaded. */
export function useOwnProfile(): Loaded<UserInfo> {
  const store = useAppStore()
  const record = useLoad(fetchOwnProfile)
  const data = computed(
    () => record.data ?? (store.isLogin && store.userInfo?.uid !== undefined ? store.userInfo : undefined),
  )
  return reactive({ ...toRefs(record), data })
}

/**
 * For pages that read the record from the store: reloads it whenever the page is shown. Returns a function that reloads
 * it at other times.
 */
export function useOwnProfileReload() {
  const { reload } = useLoad(fetchOwnProfile, { lazy: true })
  onPageShow(() => reload({ silent: true }))
  return () => reload({ silent: true })
}

/**
 * Saves only the given fields, because the other ones may have changed on another device. `editAvatar` takes any of
 * them.
 */
export const saveOwnProfile = (changes: Parameters<typeof editAvatar>[0]) =>
  storeOwnProfile(
    () => editAvatar(changes),
    () => ({ ...useAppStore().userInfo, ...changes }),
  )

/** Stores the record from the reply, unless the login has changed during the request. */
export async function storeOwnProfile<Reply>(request: () => Promise<Reply>, readUser: (reply: Reply) => UserInfo) {
  const session = getAuthSessionSnapshot()
  const reply = await request()
  const user = readUser(reply)
  if (user.uid != null && isSameAuthSession(session, getAuthSessionSnapshot())) {
    const store = useAppStore()
    store.SETUID(user.uid)
    store.UPDATE_USERINFO(user)
    for (const storedRecord of storedRecords) storedRecord.set(withoutIdentityCard(user))
  }
  return reply
}
