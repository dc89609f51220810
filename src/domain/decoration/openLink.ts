import { findTarget, openContentLink } from '@/domain/openContentLink'
import { findRoute, pathOf, queryOf } from '@/platform/pages'

/** Adds the store to an operator's link on a store page, if the target page can show a single store. */
export function merPath(link: string, merId = '') {
  const allowedParameters = findRoute(pathOf(link))?.query ?? []
  if (!merId || !allowedParameters.includes('mer_id') || queryOf(link).mer_id) return link
  return `${link}${link.includes('?') ? '&' : '?'}mer_id=${encodeURIComponent(merId)}`
}

/** Opens a block's link: a page of the app, or an allowed website. An empty link does nothing. */
export function openLink(link: string, merId = '') {
  // `findTarget` turns a URL of the app, or an address without its slash, into the page's address, which `merPath`
  // needs.
  if (link) openContentLink(merPath(findTarget(link) ?? link, merId))
}
