import { findRoute, navigation, openAddress, pathOf, topPage } from '@/platform/pages'
import { SPLASH_PATH } from './profileGate'

/**
 * Opens the page of a link, a notification or a banner. Replaces an open splash screen, so that Back doesn't return to
 * it. Opening a tab page closes the splash screen anyway.
 */
export function openLinkedPage(url: string) {
  const shouldReplaceSplash = topPage()?.path === SPLASH_PATH && !findRoute(pathOf(url))?.tab
  return shouldReplaceSplash ? navigation.redirect(url) : openAddress(url)
}
