import { watch } from 'vue'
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
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'
import { confirmUserSwitch } from '@/session/unsentInput'

/** The user's own record, and the accounts with the same phone number. */
export function useAccounts() {
  const page = usePage()
  const store = useAppStore()

  /** Empty without a number. The page also works without them, so a failure isn't shown. */
  const accounts = useLoad(async () => (store.user.phone ? userAcc() : { data: [] }), { lazy: true })
  const ownProfile = useLoad(async () => {
    const reply = await fetchOwnProfile()
    await accounts.reload({ silent: true })
    return reply
  })

  // The user has bound another number. The other accounts go at once, because they can't be used any more.
  watch(
    () => store.user.phone,
    phone => {
      if (!phone || ownProfile.loading) return // signed out, or the number has come with the profile
      accounts.setData(accounts.data?.filter(({ uid }) => String(uid) === String(store.uid)) ?? [])
      void accounts.reload({ silent: true })
    },
  )

  /** Switches to another account without a new login. */
  const switchAccount = useTask(async ({ uid }: UserInfo) => {
    if (uid == null) throw new Error('切换的账号不存在')
    if (!(await confirmUserSwitch(uid))) return
    const hideLoading = showLoading('正在切换中')
    try {
      const { data: login } = await switchH5Login({ uid })
      if (topPage() !== page) return toast('账号未切换') // the user has left the page, and keeps the current account
      commitLogin(login)
      // With `cache`, the app returns to this page once the profile is complete.
      if (needsProfileCompletion(login.user)) continueAfterLogin(login.user, page.path, { cache: Cache })
      else await ownProfile.reload()
    } finally {
      hideLoading()
    }
  })

  return { ownProfile, accounts, switchAccount }
}
