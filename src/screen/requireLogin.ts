import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'

/**
 * For actions that need a login: visitors sign in first, return to this page and tap again. Pages that need a login say
 * so in `routes.ts`.
 */
export const requireLogin = (action: () => unknown) => (useAppStore().isLogin ? action() : toLogin())
