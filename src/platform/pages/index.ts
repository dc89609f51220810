import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { leaveApp } from '../lifecycle'
import { buildUrl, pathOf } from './address'
import { forgetWayAhead, keepInStep, startBrowserHistory } from './browserHistory'
import { dropSecondTaps } from './doubleTap'
import { needsLogin, signInFor } from './login'
import { closeTopLayer } from './page'
import type { Page } from './page'
import type { Address, QueryOf } from './routes'
import { findRoute, tabAddresses } from './routes'
import * as stack from './stack'
import { followPageTops } from './statusBar'

export { buildUrl, pathOf, queryOf } from './address'
export { keepLoginRule, needsLogin, signInFor } from './login'
export * from './page'
export { findRoute, loadNextScreens, loadScreen, registerRoutes, tabAddresses } from './routes'
export type { Address, Addresses, QueryOf, Route } from './routes'
export { hasSlidAway, leftPage, livingPages, movement, pages, topPage } from './stack'

/**
 * Opening pages by addresses that only the run knows: links, return addresses.
 * A step that can't be taken rejects, and leaves everything as it was.
 */
export const navigation = {
  async push(url: string) { open(url, stack.push) },
  /** Opens a page in the place of the one in sight. */
  async redirect(url: string) { open(url, stack.replaceTop) },
  async switchTab(url: string) { change(() => stack.showTab(url)) },
  /** Closes every page, the tabs too, and goes on with this one. */
  async relaunch(url: string) { beginAnew(() => stack.startOver(url)) },
  async back(steps = 1) { goBack(steps) },
}
export type Navigation = typeof navigation

function open(url: string, step: (url: string) => void) {
  if (needsLogin(pathOf(url))) signInFor(url)
  else change(() => step(url))
}

function change(step: () => void) {
  step()
  void keepInStep()
}

function beginAnew(step: () => void) {
  step()
  forgetWayAhead()
}

export const openPage = <A extends Address>(address: A, query?: QueryOf<A>) => navigation.push(buildUrl(address, query))
export const replacePage = <A extends Address>(address: A, query?: QueryOf<A>) => navigation.redirect(buildUrl(address, query))
export const switchTab = (address: Address) => navigation.switchTab(address)
export const relaunch = <A extends Address>(address: A, query?: QueryOf<A>) => navigation.relaunch(buildUrl(address, query))

/** Opens an address whatever kind of page it is. */
export const openAddress = (url: string) => findRoute(pathOf(url))?.tab ? navigation.switchTab(url) : navigation.push(url)

/** A page that stands alone, opened from a link, goes on to the home tab. */
export function goBack(steps = 1) {
  if (!mayLeave()) return
  const depth = stack.pages.value.length
  if (depth > 1) change(() => stack.goDownTo(depth - steps))
  else if (!stack.topPage()?.route.tab) change(() => stack.showTab(tabAddresses()[0]!))
}

/** Closes this page wherever it lies by now. Nothing happens when it is gone already. */
export function closePage(page: Page) {
  if (stack.topPage() === page) goBack()
  else if (!page.route.tab && stack.pages.value.includes(page)) change(() => stack.removeCovered(page))
}

const mayLeave = () => [...stack.topPage()?.handlers.leave ?? []].every(ask => ask())

/** Gives an open page another address for a reload and for the way back after login. The page itself stays as it is. */
export function changeQuery<A extends Address>(page: Page, address: A, query?: QueryOf<A>) {
  change(() => { page.url = buildUrl(address, query) })
}

/** For a new login: closes what the former person left open below the page in sight, and renews the tabs. */
export const forgetCoveredPages = () => beginAnew(stack.forgetCoveredPages)

/** Opens the first page: where a reload was, what a link names, or the start page. */
export function startPages() {
  startBrowserHistory(mayLeave)
  dropSecondTaps()
  if (!Capacitor.isNativePlatform()) return
  followPageTops()
  void NativeApp.addListener('backButton', () => {
    if (closeTopLayer()) return
    // A page that a link has opened alone leads home, like its arrow; from a tab there is nothing to go back to.
    if (stack.pages.value.length > 1 || !stack.topPage()?.route.tab) goBack()
    else if (mayLeave()) void leaveApp()
  })
}
