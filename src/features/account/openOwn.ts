import { openPage } from '@/platform/pages'
import type { Address, QueryOf } from '@/platform/pages'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'

/** For what belongs to the person: who is signed out signs in first, and is back here afterwards. */
export function asMember(act: () => unknown) {
  if (useAppStore().isLogin) act()
  else toLogin()
}

export const openOwn = <A extends Address>(address: A, query?: QueryOf<A>) => asMember(() => openPage(address, query))
