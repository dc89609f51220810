import { findRoute } from './routes'

interface LoginRule {
  isSignedIn: () => boolean
  /** Brings the login page, and leads to this address afterwards. */
  signIn: (url: string) => void
}

let rule: LoginRule = { isSignedIn: () => true, signIn: () => {} }

/** The page stack knows which pages need a login; what a login is, the session tells it here. */
export function keepLoginRule(own: LoginRule) {
  rule = own
}

export const needsLogin = (path: string) => findRoute(path)?.login === true && !rule.isSignedIn()
export const signInFor = (url: string) => rule.signIn(url)
