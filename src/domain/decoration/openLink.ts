import { findTarget, openContentLink } from '@/domain/openContentLink'
import { findRoute, pathOf, queryOf } from '@/platform/pages'

/** What an operator's link leads to from a store's own page: there, pages that can show one store show that one. */
export function merPath(link: string, merId = '') {
  const names = findRoute(pathOf(link))?.query ?? []
  if (!merId || !names.includes('mer_id') || queryOf(link).mer_id) return link
  return `${link}${link.includes('?') ? '&' : '?'}mer_id=${encodeURIComponent(merId)}`
}

/** Opens what a block names: a page of the app, or a site that may be shown. Without a link nothing happens. */
export function openLink(link: string, merId = '') {
  if (link) openContentLink(merPath(findTarget(link) ?? link, merId))
}
