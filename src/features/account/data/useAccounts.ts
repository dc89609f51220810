import { switchH5Login } from '@/api/auth'
import { userAcc } from '@/api/profile'
import { showLoading, toast } from '@/platform/feedback'
import { topPage, usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { Cache } from '@/session/cache'
import { commitLogin } from '@/session/commitLogin'
import { continueAfterLogin, needsProfileCompletion } from '@/session/continueAfterLogin'
import type { UserInfo } from '@/session/store'
import { fetchOwnRecord } from '@/domain/people/ownRecord'

/** The accounts that share the person's phone number; none without one. */
export function useAccounts() {
  const page = usePage()

  const accounts = useLoad(async () => {
    const { data: user } = await fetchOwnRecord()
    // Without this list the page still does everything else.
    const reply = user.phone ? await userAcc().catch(() => undefined) : undefined
    return { data: reply?.data ?? [] }
  })

  /** Goes on as another account, without signing in anew. */
  const change = useTask(async ({ uid }: UserInfo) => {
    if (uid == null) throw new Error('切换的账号不存在')
    const uncover = showLoading('正在切换中')
    try {
      const { data: login } = await switchH5Login({ uid })
      if (topPage() !== page) return toast('账号未切换') // who has left stays who they are
      commitLogin(login)
      if (needsProfileCompletion(login.user)) continueAfterLogin(login.user, page.path, { cache: Cache })
      else await accounts.reload()
    } finally {
      uncover()
    }
  })

  return { accounts, change }
}
