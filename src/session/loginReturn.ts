import { pathOf } from '@/platform/pages/address'
import { findRoute } from '@/platform/pages/routes'

/**
 * Return addresses: the pages that open after a login. `getSafeLoginBackUrl` accepts only pages of the app, and no
 * login page.
 */

export const DEFAULT_HOME_URL = '/pages/index/newIndex'
export const PROFILE_COMPLETION_PATH = '/pages/users/profile_complete/index'
export const LOGIN_BACK_URL_KEY = 'login_back_url'
export const TAB_BAR_PATHS = [
  DEFAULT_HOME_URL,
  '/pages/index/mallPage',
  '/pages/market/index',
  '/pages/user/index',
  '/pages/chatlist/indexNew',
]

const CHAT_PATH = '/pages/chat/customer_list/chat'
const CHAT_LIST_PATH = '/pages/chatlist/indexNew'
/** The last one, with "page" instead of "pages", has no route in this app. */
const loginPages = ['/pages/users/login/index', '/pages/users/wechat_login/index', '/page/users/login/index']
const authFlowPages = [...loginPages, PROFILE_COMPLETION_PATH, '/pages/auth/index']

type OpenPages = readonly { url: string }[]

export const isLoginPagePath = (url: string) => loginPages.includes(pathOf(url))
export const isAuthFlowPagePath = (url: string) => authFlowPages.includes(pathOf(url))

/** An address without a route can't be opened after the login. */
const isValidPagePath = (url: string) => pathOf(url).startsWith('/pages/') && findRoute(pathOf(url)) !== undefined

/** The address of the top page. */
export const getCurrentLoginBackUrl = (pages: OpenPages, fallback = '') =>
  pages.at(-1)?.url || fallback || DEFAULT_HOME_URL

/** The address that the caller has asked for, or else the top page's. */
export const getLoginBackUrl = (current: string, explicit?: string) => explicit || current || DEFAULT_HOME_URL

export function getSafeLoginBackUrl(url: unknown, fallback = DEFAULT_HOME_URL) {
  const candidate = typeof url === 'string' && url ? url : fallback
  return isValidPagePath(candidate) && !isAuthFlowPagePath(candidate) ? candidate : fallback
}

/**
 * Whether the page below the login page is the return address. Compares the query, too: chats with different users have
 * the same path.
 */
export const shouldNavigateBackToAuthSource = (pages: OpenPages, url: string) => pages.at(-2)?.url === url

/** The page that opens instead if the return address can't be opened. */
export const getLoginFallbackUrl = (url: string) => (pathOf(url) === CHAT_PATH ? CHAT_LIST_PATH : DEFAULT_HOME_URL)
