import { onPageHide, onPageShow, topPage, usePage } from '@/platform/pages'
import { checkLogin, toLogin } from '@/session/loginState'

/**
 * Runs `onShow` whenever the page becomes visible and the user is signed in. Visitors are sent to the login page once;
 * after coming back without a login, they aren't sent again until their next visit.
 */
export function useLoginOnShow(onShow: () => void) {
  const page = usePage()
  let wasRedirected = false
  onPageShow(() => {
    if (checkLogin()) return onShow()
    if (!wasRedirected) toLogin(page.path)
    wasRedirected = true
  })
  onPageHide(() => {
    const hasSwitchedTab = topPage()?.route.tab && topPage() !== page // not when another page covers this one
    if (hasSwitchedTab) wasRedirected = false
  })
}
