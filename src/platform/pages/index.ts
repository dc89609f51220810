import { App as NativeApp } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { exitApp } from '../lifecycle'
import { buildUrl, pathOf } from './address'
import { clearForwardEntries, startBrowserHistory, syncBrowserHistory } from './browserHistory'
import { dropUnintendedTaps } from './doubleTap'
import { needsLogin, signInFor } from './login'
import { closeTopLayer } from './layers'
import type { Page } from './page'
import type { Address, QueryOf } from './routes'
import { findRoute, getTabAddresses } from './routes'
import * as stack from './stack'
import { syncStatusBarStyle } from './statusBar'

export { buildUrl, pathOf, queryOf } from './address'
export { isRepeatedTap, isSecondTap, REACTION_TIME } from './doubleTap'
export { setLoginRule, needsLogin, signInFor } from './login'
export * from './page'
export * from './layers'
export { findRoute, loadNextScreens, loadScreen, registerRoutes, getTabAddresses } from './routes'
export type { Address, Addresses, QueryOf, Route } from './routes'
export { previousPage, mountedPages, transition, pages, skipAnimation, topPage } from './stack'

/**
 * Opens pages by addresses that are known only at runtime, such as links and return addresses. If a page can't be
 * opened, rejects and changes nothing.
 */
export const navigation = {
  async push(url: string) {
    open(url, stack.push)
  },
  /** Replaces the top page. */
  async redirect(url: string) {
    open(url, stack.replaceTop)
  },
  async switchTab(url: string) {
    changeStack(() => stack.showTab(url))
  },
  /** Closes all pages, including tabs, and opens this one. */
  async relaunch(url: string) {
    changeStackAndClearForward(() => stack.relaunch(url))
  },
  async back(steps = 1) {
    goBack(steps)
  },
}
export type Navigation = typeof navigation

function open(url: string, putOnStack: (url: string) => void) {
  if (needsLogin(pathOf(url))) signInFor(url)
  else changeStack(() => putOnStack(url))
}

function changeStack(change: () => void) {
  change()
  void syncBrowserHistory()
}

function changeStackAndClearForward(change: () => void) {
  change()
  clearForwardEntries() // also syncs the history
}

export const openPage = <A extends Address>(address: A, query?: QueryOf<A>) => navigation.push(buildUrl(address, query))
export const replacePage = <A extends Address>(address: A, query?: QueryOf<A>) =>
  navigation.redirect(buildUrl(address, query))
export const switchTab = (address: Address) => navigation.switchTab(address)
export const relaunch = <A extends Address>(address: A, query?: QueryOf<A>) =>
  navigation.relaunch(buildUrl(address, query))

/** Opens an address, whether it is a tab or another page. */
export const openAddress = (url: string) =>
  findRoute(pathOf(url))?.tab ? navigation.switchTab(url) : navigation.push(url)

/**
 * Closes the top page, or as many pages as `steps`. If there is only one page, such as after a link, opens its
 * `parent`.
 */
export function goBack(steps = 1) {
  if (!mayLeave()) return
  const depth = stack.pages.value.length
  if (depth > 1) changeStack(() => stack.popTo(depth - steps))
  else openParent()
}

/** Replaces the only page by its parent. A tab has none. */
function openParent() {
  const { route, query } = stack.topPage()!
  const { tab, parent } = route
  if (tab) return
  const target = typeof parent === 'function' ? parent(query) : parent
  // Visitors would get the login page instead, from which Back would lead to this page again.
  const address = target && !needsLogin(pathOf(target)) ? target : getTabAddresses()[0]!
  void (findRoute(pathOf(address))?.tab ? navigation.switchTab(address) : navigation.redirect(address))
}

/** Closes this page, even if others cover it. Does nothing if it is already closed. */
export function closePage(page: Page) {
  if (stack.topPage() === page) goBack()
  else if (!page.route.tab && stack.pages.value.includes(page)) changeStack(() => stack.removeCovered(page))
}

/** Whether the top page may be left. Each `onLeaveAttempt` handler can refuse. */
const mayLeave = () => [...(stack.topPage()?.handlers.leave ?? [])].every(handler => handler())

/** Changes a page's address, which a reload and the return after a login use. The page itself doesn't reload. */
export function changeQuery<A extends Address>(page: Page, address: A, query?: QueryOf<A>) {
  changeStack(() => {
    page.url = buildUrl(address, query)
  })
}

/** After a login, closes the previous user's covered pages and reloads the tabs. */
export const closeCoveredPages = () => changeStackAndClearForward(stack.closeCoveredPages)

/** Opens the first page: the one before a reload, the one of a link, or the start page. */
export function startPages() {
  startBrowserHistory(mayLeave, openParent)
  dropUnintendedTaps()
  if (!Capacitor.isNativePlatform()) return
  syncStatusBarStyle()
  void NativeApp.addListener('backButton', () => {
    if (closeTopLayer()) return
    // If a link has opened the only page, Back leads to its parent, like the page's own button. On a tab it closes the
    // app.
    if (stack.pages.value.length > 1 || !stack.topPage()?.route.tab) goBack()
    else if (mayLeave()) void exitApp()
  })
}
