import { findRoute } from './routes'

interface LoginRule {
  isSignedIn: () => boolean
  /** Opens the login page, which then opens this address. */
  signIn: (url: string) => void
}

let rule: LoginRule = { isSignedIn: () => true, signIn: () => {} }

/**
 * The page stack knows which pages need a login, but mustn't import the session layer. So `main.ts` passes in how to
 * check and start a login.
 */
export function setLoginRule(newRule: LoginRule) {
  rule = newRule
}

export const needsLogin = (path: string) => findRoute(path)?.login === true && !rule.isSignedIn()
export const signInFor = (url: string) => rule.signIn(url)
