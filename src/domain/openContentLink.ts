import { copyText } from '@/platform/clipboard'
import { getWebOrigin } from '@/platform/device'
import { showModal, toast } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { findRoute, openAddress, openPage, pathOf } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { HTTP_REQUEST_URL } from '@/session/config'
import { normalizeExternalUrl, SITE_HOST } from '@/session/externalUrl'
import { readAppLink } from './appLink'

/** Where the app's own pages are found on the web. */
const ownHosts = [SITE_HOST, ...[HTTP_REQUEST_URL, getWebOrigin()].map(site => site.split('//')[1])]

/** The page of the app that an address names, however it does. */
function findPage(address: string) {
  if (address.startsWith('/')) return address
  if (findRoute(pathOf(address))) return `/${address}` // as operators write it
  try {
    const page = readAppLink(address)
    if (page) return page
    const { host, pathname, search } = new URL(address)
    return ownHosts.includes(host) && findRoute(pathname) ? pathname + search : undefined
  } catch {
    return undefined
  }
}

/** What an address leads to within the app: one of its pages, or a site that may be shown. Nothing for all others. */
export const findTarget = (address: string) => findPage(address) ?? normalizeExternalUrl(address)

/** Sites that the app doesn't show can be visited elsewhere. */
async function offerAddress(address: string) {
  const { confirm } = await showModal({ title: '应用内无法打开此网址', content: address, confirmText: '复制网址' })
  if (confirm) toast(await copyText(address) ? '复制成功' : '复制失败')
}

/** Follows a link in a text that the server or a person wrote: to a page of the app, a phone number, or a site that may be shown. */
export function openContentLink(address: string) {
  // Only what a number can hold is read: "100%" names none, and must not break either.
  if (/^tel:/i.test(address)) return callPhone(address.slice(4).replaceAll(/%[2-7][\da-f]/gi, decodeURIComponent))
  if (/^mailto:/i.test(address)) return void openExternal(address)
  const target = findTarget(address)
  if (target?.startsWith('/')) void openAddress(target).catch(() => toast('页面不存在'))
  else if (target) void openPage('/pages/annex/web_view/index', { url: target })
  else if (/^https?:/i.test(address)) void offerAddress(address)
  else toast('链接不安全，已拦截')
}
