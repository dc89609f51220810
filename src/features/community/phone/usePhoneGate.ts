import { reactive, ref } from 'vue'
import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { useRemoteConfig } from '@/session/useRemoteConfig'

/** The operators may require a phone number for writing. Users without one bind it first, in `PhoneSheet`. */
export function usePhoneGate(name: 'community_auth' | 'community_reply_auth') {
  const switches = useRemoteConfig(name)
  const open = ref(false)

  async function checkPhone() {
    if (!switches[name]) return true
    const { data } = await fetchOwnRecord()
    open.value = !data.phone
    return Boolean(data.phone)
  }

  return reactive({ open, checkPhone })
}
