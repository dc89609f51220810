import { copyWithToast } from '@/platform/copyWithToast'
import { getWebOrigin } from '@/platform/device'
import { showModal, toast } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { findRoute, openAddress, openPage, pathOf } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { HTTP_REQUEST_URL } from '@/session/config'
import { normalizeExternalUrl, SITE_HOST } from '@/session/externalUrl'
import { readAppLink } from './appLink'

/** Hosts that serve the app's own pages. */
const appHosts = [SITE_HOST, ...[HTTP_REQUEST_URL, getWebOrigin()].map(site => site.split('//')[1])]

/** The app's page that a link opens: `/pages/…`, `pages/…`, `orvapp://…`, or a URL of one of the `appHosts`. */
function findPage(link: string) {
  if (link.startsWith('/')) return link
  if (findRoute(pathOf(link))) return `/${link}` // operators omit the slash
  try {
    const page = readAppLink(link)
    if (page) return page
    const { host, pathname, search } = new URL(link)
    return appHosts.includes(host) && findRoute(pathname) ? pathname + search : undefined
  } catch {
    return undefined
  }
}

/** The page of the app, or the allowed website, that a link opens. Undefined for all other links. */
export const findTarget = (link: string) => findPage(link) ?? normalizeExternalUrl(link)

/** Offers to copy the URL of a website that the app may not show. */
async function offerToCopy(url: string) {
  const { confirm } = await showModal({ title: '应用内无法打开此网址', content: url, confirmText: '复制网址' })
  if (confirm) await copyWithToast(url)
}

/** Opens a link from the server or a user's text: a page of the app, a phone number, or an allowed website. */
export function openContentLink(link: string) {
  // Decodes only ASCII characters, because "100%" would make `decodeURIComponent` throw.
  if (/^tel:/i.test(link)) return callPhone(link.slice(4).replaceAll(/%[2-7][\da-f]/gi, decodeURIComponent))
  if (/^mailto:/i.test(link)) return void openExternal(link)
  const target = findTarget(link)
  if (target?.startsWith('/')) void openAddress(target).catch(() => toast('页面不存在'))
  else if (target) void openPage('/pages/annex/web_view/index', { url: target })
  else if (/^https?:/i.test(link)) void offerToCopy(link)
  else toast('链接不安全，已拦截')
}
