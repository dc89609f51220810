import { onBeforeMount } from 'vue'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'

/** For pages that are nothing without a login: it comes first, and leads back here. */
export function requireLogin() {
  onBeforeMount(() => { if (!useAppStore().isLogin) toLogin() })
}
