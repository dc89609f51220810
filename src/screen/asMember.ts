import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'

/** For what only members can do: who is signed out signs in first, and is back here afterwards. Pages that need a login say so in `routes.ts`. */
export const asMember = (act: () => unknown) => useAppStore().isLogin ? act() : toLogin()
