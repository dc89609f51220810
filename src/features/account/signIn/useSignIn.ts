import { ref } from 'vue'
import { getUserInfo } from '@/api/profile'
import { pages, topPage, usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { Cache } from '@/session/cache'
import { commitLogin } from '@/session/commitLogin'
import type { LoginResult } from '@/session/commitLogin'
import { continueAfterLogin, needsProfileCompletion } from '@/session/continueAfterLogin'
import { getSafeLoginBackUrl, LOGIN_BACK_URL_KEY } from '@/session/loginReturn'
import { useAppStore } from '@/session/store'
import { accountDeletion, maySignIn } from '../deletion/accountDeletion'

type LoginMethod = 'form' | 'wechat' | 'apple'

/**
 * The last step of all login methods. One login runs at a time; then the user continues where they wanted to go. A
 * failure shows an error and leaves the page as it is.
 */
export function useSignIn() {
  const running = ref<LoginMethod>()
  const guard = useStaleGuard()
  const page = usePage()

  /**
   * `getLogin` returns undefined if the user has to do something else first. `phone` is the number of the login, if
   * it is known.
   */
  async function signIn(method: LoginMethod, getLogin: () => Promise<LoginResult | undefined | null>, fallback = '登录失败，请重试', phone?: string) {
    if (running.value) return
    running.value = method
    const isWanted = guard.start()
    try {
      if (!await maySignIn(phone)) return
      const login = await getLogin()
      if (login === undefined || !isWanted()) return
      await completeLogin(login, () => topPage() === page)
      accountDeletion.markDone()
    } catch (error) {
      await showError(error, fallback)
    } finally {
      running.value = undefined
    }
  }

  return { running, signIn }
}

async function completeLogin(login: LoginResult | null, isPageOnTop: () => boolean) {
  if (!login?.token) throw new Error('')
  const backUrl = getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY))
  let isOtherUser = commitLogin(login)
  let { user } = login
  if (user?.uid == null) {
    // The user's record is required: without it, the app wouldn't know which user is signed in.
    user = (await getUserInfo().catch((error) => { useAppStore().LOGOUT(); throw error })).data
    if (useAppStore().token !== login.token) return // another login has replaced this one
    isOtherUser = commitLogin({ ...login, user })
  }
  // The return address belongs to the previous user and may lead into their chat. Another user starts at the first tab.
  const target = isOtherUser ? pages.value[0]!.url : backUrl
  if (isPageOnTop() || needsProfileCompletion(user)) continueAfterLogin(user, target, { cache: Cache })
}
