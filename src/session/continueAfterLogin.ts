import { navigation as appNavigation, pages as openedPages } from '@/platform/pages'
import type { Navigation } from '@/platform/pages'
import { pathOf } from '@/platform/pages/address'
import type { Cache } from './cache'
import {
  DEFAULT_HOME_URL,
  getLoginFallbackUrl,
  getSafeLoginBackUrl,
  LOGIN_BACK_URL_KEY,
  PROFILE_COMPLETION_PATH,
  shouldNavigateBackToAuthSource,
  TAB_BAR_PATHS,
} from './loginReturn'
import type { UserInfo } from './store'

interface LoginContinuation {
  action: 'stay-on-profile' | 'complete-profile' | 'navigate-back' | 'switch-tab' | 'redirect'
  targetUrl: string
}

interface Options {
  /** Stores the return address. Without it, nothing is stored. */
  cache?: Pick<typeof Cache, 'set' | 'clear'>
  navigation?: Navigation
  pages?: readonly { url: string }[]
  fallbackUrl?: string
}

/** A record without the field counts as complete. */
export const needsProfileCompletion = (user?: UserInfo | null) =>
  user != null && Object.hasOwn(user, 'is_profile_complete') && Number(user.is_profile_complete) === 0

/**
 * For the profile page, which stays open until the server says that the profile is complete. So a record without the
 * field counts as incomplete.
 */
export const isProfileComplete = (user?: UserInfo | null) => Number(user?.is_profile_complete) === 1

/**
 * After a login or a completed profile. Opens the profile page if the profile is incomplete, otherwise the return
 * address.
 */
export function continueAfterLogin(
  user: UserInfo | null | undefined,
  backUrl: unknown,
  options: Options = {},
): LoginContinuation {
  const { cache, navigation = appNavigation, pages = openedPages.value } = options
  const targetUrl = getSafeLoginBackUrl(backUrl)
  if (!needsProfileCompletion(user)) {
    cache?.clear(LOGIN_BACK_URL_KEY)
    return navigateToLoginTarget(targetUrl, options)
  }
  cache?.set(LOGIN_BACK_URL_KEY, targetUrl)
  if (pathOf(pages.at(-1)?.url ?? '') === PROFILE_COMPLETION_PATH) return { action: 'stay-on-profile', targetUrl }
  navigation
    .redirect(PROFILE_COMPLETION_PATH)
    .catch(() => navigation.push(PROFILE_COMPLETION_PATH))
    .catch(console.warn)
  return { action: 'complete-profile', targetUrl }
}

function navigateToLoginTarget(targetUrl: string, options: Options): LoginContinuation {
  const { navigation = appNavigation, pages = openedPages.value } = options
  const isTab = (url: string) => TAB_BAR_PATHS.includes(pathOf(url))
  const open = (url: string) => (isTab(url) ? navigation.switchTab(url) : navigation.redirect(url))
  const openInstead = (url: string) => open(url).catch(console.warn)

  const isPageBelow = shouldNavigateBackToAuthSource(pages, targetUrl)
  if (isPageBelow) {
    navigation.back().catch(() => openInstead(targetUrl))
    return { action: 'navigate-back', targetUrl }
  }
  if (isTab(targetUrl)) {
    open(targetUrl).catch(() => openInstead(DEFAULT_HOME_URL))
    return { action: 'switch-tab', targetUrl }
  }
  open(targetUrl).catch(() => openInstead(options.fallbackUrl || getLoginFallbackUrl(targetUrl)))
  return { action: 'redirect', targetUrl }
}
