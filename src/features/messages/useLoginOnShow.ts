import { onPageHide, onPageShow, topPage, usePage } from '@/platform/pages'
import { checkLogin, toLogin } from '@/session/loginState'

/**
 * Runs `show` whenever the page comes into sight of somebody who is signed in. Others are asked to sign in;
 * who comes back from there without a login isn't asked again before the next visit.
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
