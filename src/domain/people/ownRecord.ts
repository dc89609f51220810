import { computed, reactive, toRefs } from 'vue'
import { editAvatar, getUserInfo } from '@/api/profile'
import type { ExtendField } from '@/api/profile'
import { onPageShow } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import type { Loaded } from '@/screen/useLoad'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { USER_INFO } from '@/session/cache'
import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'

/** Other screens read the record under both names. */
const copies = [personal(USER_INFO), personal('userInfo')]

export const isIdentityCard = ({ type }: Pick<ExtendField, 'type'>) => type === 'id_card'

/** The number of an identity card is never stored on the phone. */
const withoutIdentityCard = (user: UserInfo): UserInfo =>
  Array.isArray(user.extend_info) ? { ...user, extend_info: (user.extend_info as ExtendField[]).map(answer => isIdentityCard(answer) ? { ...answer, value: '' } : answer) } : user

/** The person's own record as the server has it now; every screen that shows their name or picture follows. */
export const fetchOwnRecord = () => keep(getUserInfo, ({ data }) => {
  if (data?.uid == null) throw new Error('获取用户资料失败') // an empty form would be saved over what is really there
  return data
})

/** For a screen that says something untrue without it. */
export const besideOwnRecord = async <Answer>(ask: () => Promise<Answer>) => (await Promise.all([ask(), fetchOwnRecord()]))[0]

/** The same for a screen that only shows it: what the store knows is there at once. */
export function useOwnRecord(): Loaded<UserInfo> {
  const store = useAppStore()
  const record = useLoad(fetchOwnRecord)
  const data = computed(() => record.data ?? (store.isLogin && store.userInfo?.uid !== undefined ? store.userInfo : undefined))
  return reactive({ ...toRefs(record), data })
}

/** For a screen that takes it from the store: brought up to date whenever somebody looks. Answers how to do so at another moment. */
export function useFreshRecord() {
  const { reloadQuietly } = useLoad(fetchOwnRecord, { lazy: true })
  onPageShow(reloadQuietly)
  return reloadQuietly
}

/** Saves only what is given: the rest of the record may have changed elsewhere. */
export const saveOwnRecord = (changes: Parameters<typeof editAvatar>[0]) =>
  keep(() => editAvatar(changes), () => ({ ...useAppStore().userInfo, ...changes }))

/** An answer for a login that is gone is handed on and otherwise forgotten. */
async function keep<Reply>(ask: () => Promise<Reply>, read: (reply: Reply) => UserInfo) {
  const session = getAuthSessionSnapshot()
  const reply = await ask()
  const user = read(reply)
  if (user.uid != null && isSameAuthSession(session, getAuthSessionSnapshot())) {
    const store = useAppStore()
    store.SETUID(user.uid)
    store.UPDATE_USERINFO(user)
    for (const copy of copies) copy.set(withoutIdentityCard(user))
  }
  return reply
}
