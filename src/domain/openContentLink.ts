import { toast } from '@/platform/feedback'
import { openAddress, openPage } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { normalizeExternalUrl } from '@/session/externalUrl'

/** Follows a link in a text that the server or a person wrote: to a page of the app, a phone number, or a site that may be shown. */
export function openContentLink(address: string) {
  if (/^tel:/i.test(address)) return callPhone(decodeURIComponent(address.slice(4)))
  if (address.startsWith('/')) return void openAddress(address).catch(() => toast('页面不存在'))
  const url = normalizeExternalUrl(address)
  if (url) void openPage('/pages/annex/web_view/index', { url })
  else toast('链接不安全，已拦截')
}
