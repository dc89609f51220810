import { switchH5Login } from '@/api/auth'
import { userAcc } from '@/api/profile'
import { fetchOwnProfile } from '@/domain/people/ownProfile'
import { showLoading, toast } from '@/platform/feedback'
import { topPage, usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { Cache } from '@/session/cache'
import { commitLogin } from '@/session/commitLogin'
import { continueAfterLogin, needsProfileCompletion } from '@/session/continueAfterLogin'
import type { UserInfo } from '@/session/store'

/** The accounts with the user's phone number. Empty without a number. */
export function useAccounts() {
  const page = usePage()

  const accounts = useLoad(async () => {
    const { data: user } = await fetchOwnProfile()
    if (!user.phone) return { data: [] }
    const accountsReply = await userAcc().catch(() => undefined) // the page also works without them
    return { data: accountsReply?.data ?? [] }
  })

  /** Switches to another account without a new login. */
  const switchAccount = useTask(async ({ uid }: UserInfo) => {
    if (uid == null) throw new Error('切换的账号不存在')
    const hideLoading = showLoading('正在切换中')
    try {
      const { data: login } = await switchH5Login({ uid })
      if (topPage() !== page) return toast('账号未切换') // the user has left the page, and keeps the current account
      commitLogin(login)
      // With `cache`, the app returns to this page once the profile is complete.
      if (needsProfileCompletion(login.user)) continueAfterLogin(login.user, page.path, { cache: Cache })
      else await accounts.reload()
    } finally {
      hideLoading()
    }
  })

  return { accounts, switchAccount }
}
