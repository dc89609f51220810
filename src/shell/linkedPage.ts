import { findRoute, navigation, openAddress, pathOf, topPage } from '@/platform/pages'
import { SPLASH_PATH } from './profileGate'

/** Opens the page of a link, a notification or a banner. Replaces the splash screen, which would otherwise soon close the page above it. */
export function openLinkedPage(url: string) {
  const replacesSplash = topPage()?.path === SPLASH_PATH && !findRoute(pathOf(url))?.tab
  return replacesSplash ? navigation.redirect(url) : openAddress(url)
}
