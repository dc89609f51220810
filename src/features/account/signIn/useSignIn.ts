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
import { confirmUserSwitch } from '@/session/unsentInput'
import { accountDeletion, confirmSignIn } from '../deletion/accountDeletion'

type LoginMethod = 'form' | 'wechat' | 'apple'

/**
 * Signs in by any method, one login at a time. Afterwards the user continues to the page that required the login. A
 * failure shows an error, and the page stays.
 */
export function useSignIn() {
  const runningMethod = ref<LoginMethod>()
  const guard = useStaleGuard()
  const page = usePage()

  /**
   * `getLogin` returns undefined if the login isn't complete, for example because the user has to bind a phone number.
   * `phone` is the phone number of the account, if it is known.
   */
  async function signIn(
    method: LoginMethod,
    getLogin: () => Promise<LoginResult | undefined>,
    failureText = '登录失败，请重试',
    phone?: string,
  ) {
    if (runningMethod.value) return
    runningMethod.value = method
    const isCurrent = guard.start()
    try {
      // Asks if the user's account may have been deleted: signing in would create a new one.
      if (!(await confirmSignIn(phone))) return
      const login = await getLogin()
      if (login === undefined || !isCurrent()) return
      if (!(await completeLogin(login, () => topPage() === page))) return
      accountDeletion.markDone() // settles a deletion whose outcome was unknown, so that `confirmSignIn` stops asking
    } catch (error) {
      await showError(error, failureText)
    } finally {
      runningMethod.value = undefined
    }
  }

  return { runningMethod, signIn }
}

/** Returns `false` if the user keeps the previous account, whose input the login would remove. */
async function completeLogin(login: LoginResult, isPageOnTop: () => boolean) {
  if (!login.token) throw new Error('') // shows `failureText`
  const backUrl = getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY))
  // The user's record is required: without it, the app wouldn't know whose data the phone may keep.
  const user = login.user?.uid == null ? (await getUserInfo(login.token)).data : login.user
  if (!(await confirmUserSwitch(user.uid))) return false
  const isOtherUser = commitLogin({ ...login, user })
  // The stored address may lead into a chat of the previous user. Another user starts at the first page of the stack.
  const target = isOtherUser ? pages.value[0]!.url : backUrl
  // A user who has left the login page stays where they are, unless their profile is incomplete. `cache` keeps the
  // return address while they complete it.
  if (isPageOnTop() || needsProfileCompletion(user)) continueAfterLogin(user, target, { cache: Cache })
  return true
}
