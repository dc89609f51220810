import { wechatAppAuth } from '@/api/auth'
import { createUuid } from '@/platform/uuid'
import { Cache } from '@/session/cache'
import { commitLogin } from '@/session/commitLogin'
import { confirmUserSwitch } from '@/session/unsentInput'

/**
 * Login through WeChat's website, for the app in a browser. The redirect carries a `state`, which the callback page
 * gets back together with a code.
 */
const STATE_KEY = 'web_login_state'
const STATE_TTL_SECONDS = 600

/**
 * Returns the `state` for the redirect. A callback with another one is refused. Nothing in the app calls this: the
 * redirect to WeChat belongs to the operator's website. Until the website calls it, `auth` refuses every callback.
 */
export function startWebLogin() {
  const state = createUuid()
  Cache.set(STATE_KEY, state, STATE_TTL_SECONDS)
  return state
}

/** Signs in with the code of the callback, and returns the user. */
export async function auth({ code, state }: { code?: string; state?: string }) {
  const expectedState = Cache.getText(STATE_KEY)
  Cache.clear(STATE_KEY)
  if (!code || !expectedState || state !== expectedState) throw new Error('This login was not started here')
  // Despite its name, `wechatAppAuth` also accepts codes from the website.
  // `spread`: id of the user who invited this one.
  const { data: login } = await wechatAppAuth({ code, spread: Cache.get<string>('spread') || 0 })
  if (!(await confirmUserSwitch(login.user.uid))) throw new Error('The user keeps the previous account')
  commitLogin(login)
  return login.user
}

export function getHostname(address: unknown) {
  const text = typeof address === 'string' ? address : ''
  try {
    const { hostname } = new URL(text)
    if (hostname) return hostname
  } catch {
    /* an address without a scheme */
  }
  return text.split('/', 1)[0]!.split(':', 1)[0]!
}

export const isTestH5Host = (url: unknown, testHost = import.meta.env?.VITE_TEST_WEB_HOST) =>
  Boolean(testHost) && getHostname(url) === testHost

/**
 * Only inside WeChat, and not on the test site, which isn't registered there. For the operator's website, like
 * `startWebLogin`.
 */
export const shouldUseWechatH5Login = ({
  isWeixin,
  wechatAppId,
  currentUrl,
}: {
  isWeixin: boolean
  wechatAppId: string
  currentUrl: string
}) => isWeixin && Boolean(wechatAppId) && !isTestH5Host(currentUrl)
