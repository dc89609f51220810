import { reactive, ref } from 'vue'
import { fetchOwnProfile } from '@/domain/people/ownProfile'
import { useRemoteConfig } from '@/session/useRemoteConfig'

/**
 * The operators can require a phone number for posts (`community_auth`) or comments (`community_reply_auth`). For users
 * without one, `checkPhone` returns false and opens the `PhoneSheet`.
 */
export function usePhoneCheck(name: 'community_auth' | 'community_reply_auth') {
  const switches = useRemoteConfig(name)
  const isSheetOpen = ref(false)

  async function checkPhone() {
    if (!switches[name]) return true
    const { data } = await fetchOwnProfile()
    isSheetOpen.value = !data.phone
    return Boolean(data.phone)
  }

  return reactive({ isSheetOpen, checkPhone })
}
