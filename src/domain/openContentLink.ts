import { copyText } from '@/platform/clipboard'
import { showModal, toast } from '@/platform/feedback'
import { openExternal } from '@/platform/openExternal'
import { openAddress, openPage } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { normalizeExternalUrl } from '@/session/externalUrl'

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
  if (address.startsWith('/')) return void openAddress(address).catch(() => toast('页面不存在'))
  const url = normalizeExternalUrl(address)
  if (url) void openPage('/pages/annex/web_view/index', { url })
  else if (/^https?:/i.test(address)) void offerAddress(address)
  else toast('链接不安全，已拦截')
}
