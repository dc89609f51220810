import { findRoute, navigation, openAddress, pathOf, topPage } from '@/platform/pages'
import { SPLASH_PATH } from './profileGate'

/** Opens what a link, a notification or a banner names. The splash screen makes way, or it would soon close the page over it. */
export function openLinkedPage(url: string) {
  const replacesSplash = topPage()?.path === SPLASH_PATH && !findRoute(pathOf(url))?.tab
  return replacesSplash ? navigation.redirect(url) : openAddress(url)
}
