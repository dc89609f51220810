import { computed, reactive, shallowRef, watch } from 'vue'
import { fetchOwnProfile, saveOwnProfile } from '@/domain/people/ownProfile'
import { toast } from '@/platform/feedback'
import { onLeaveAttempt, replacePage, topPage, usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useLoad } from '@/screen/useLoad'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { Cache } from '@/session/cache'
import { continueAfterLogin, isProfileComplete } from '@/session/continueAfterLogin'
import { isLoginFailure } from '@/session/errors'
import { getSafeLoginBackUrl, LOGIN_BACK_URL_KEY } from '@/session/loginReturn'
import { checkLogin, showLoginExpired } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import type { UserInfo } from '@/session/store'
import { inputStorage } from '@/session/unsentInput'
import { pickAndUploadAvatar } from '@/session/upload'
import { normalizeNickname } from '../nickname'
import { getProfileValidationError } from './profileError'

/** The unsaved profile, restored when the user returns. */
const storedProfile = inputStorage('profile_completion')

/** Requires an avatar and a nickname before the page can be left. Without a login, it can always be left. */
export function useProfileCompletion() {
  const store = useAppStore()
  const page = usePage()
  const savedUser = shallowRef<UserInfo>()
  /** Starts empty: the user replaces the default avatar and nickname. */
  const form = reactive({ avatar: '', nickname: '' })
  const error = computed(() => getProfileValidationError(form))
  const guard = useStaleGuard()
  watch(form, () => storedProfile.set({ ...form }))
  let canLeave = false

  onLeaveAttempt(() => {
    if (canLeave || !store.isLogin) return true
    toast('请先完善头像和昵称')
    return false
  })

  const getBackUrl = () => getSafeLoginBackUrl(Cache.get(LOGIN_BACK_URL_KEY))

  /** Leaves the page if the profile is complete. */
  function applyUser(user: UserInfo) {
    savedUser.value = user
    if (!isProfileComplete(user)) return
    canLeave = true
    storedProfile.remove()
    continueAfterLogin(user, getBackUrl(), { cache: Cache }) // also removes the address from the cache
  }

  /** Replaces this page, so that Back from the login page doesn't return here. */
  function redirectToLogin() {
    Cache.set(LOGIN_BACK_URL_KEY, getBackUrl()) // replaces an invalid address by the home page
    showLoginExpired()
    void replacePage('/pages/users/login/index')
  }

  const profile = useLoad(fetchOwnProfile, {
    lazy: true,
    onFailure: error => showError(error, '获取用户资料失败，请重试'),
  })
  watch(
    () => profile.data,
    user => {
      if (user) applyUser(user)
    },
  )

  const pickAvatar = useTask(async () => {
    form.avatar = (await pickAndUploadAvatar()) || form.avatar
  }, '头像上传失败，请重试')

  const save = useTask(async () => {
    if (error.value) return toast(error.value)
    const isCurrent = guard.start()
    await saveOwnProfile({ avatar: form.avatar, nickname: normalizeNickname(form.nickname) })
    const { data: user } = await fetchOwnProfile().catch(error => {
      throw isLoginFailure(error) ? error : new Error('资料已保存，但用户信息刷新失败')
    })
    if (!isCurrent()) return
    if (!isProfileComplete(user)) throw new Error('资料状态尚未更新，请稍后重试')
    toast('资料完善成功', 'success')
    applyUser(user)
  }, '保存失败，请重试')

  /** Sends the user to the login page if the login has expired during `run`. */
  const runThenCheckLogin = async (run: () => Promise<unknown>) => {
    await run()
    if (!store.isLogin && topPage() === page) redirectToLogin()
  }

  if (checkLogin()) {
    Object.assign(form, storedProfile.getRecord())
    void runThenCheckLogin(profile.reload)
  } else redirectToLogin()

  return {
    savedUser,
    form,
    error,
    pickAvatar,
    isSaving: computed(() => save.running),
    submit: () => runThenCheckLogin(save.run),
  }
}
