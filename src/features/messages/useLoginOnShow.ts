import { onPageHide, onPageShow, topPage, usePage } from '@/platform/pages'
import { checkLogin, toLogin } from '@/session/loginState'

/**
 * Runs `show` whenever the page becomes visible and the user is signed in. Visitors are sent to the login page once;
 * after coming back without a login, they aren't sent again until their next visit.
 */
export function useLoginOnShow(show: () => void) {
  const page = usePage()
  let wasAsked = false
  onPageShow(() => {
    if (checkLogin()) return show()
    if (!wasAsked) toLogin(page.path)
    wasAsked = true
  })
  onPageHide(() => { if (topPage()?.route.tab && topPage() !== page) wasAsked = false })
}
