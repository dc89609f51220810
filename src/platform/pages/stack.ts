import { computed, shallowReactive, shallowRef } from 'vue'
import { pathOf } from './address'
import { createPage, type Page } from './page'
import { findRoute, startAddress } from './routes'

/** The open pages. The last one is visible. */
const stack = shallowRef<readonly Page[]>([])

/** Tabs stay alive while another tab is shown. */
const tabs = shallowReactive(new Map<string, Page>())

/** The animation of the last change. */
export const transition = shallowRef<'forward' | 'back' | 'none'>('none')

/** The page that the user has just left to go back or to another tab. It can stay visible until a tab has content. */
export const previousPage = shallowRef<Page>()

export const pages = computed(() => stack.value)
export const topPage = () => stack.value.at(-1)

/**
 * All pages in the document: first the tabs, then the others. The tabs always keep their order, because an element that
 * moves in the document loses its scroll position.
 */
export const mountedPages = computed(() => [...tabs.values(), ...stack.value.filter(page => !page.route.tab)])

function getOrCreatePage(url: string) {
  const path = pathOf(url)
  if (!findRoute(path)?.tab) return createPage(url, topPage) // `topPage` tells the page whether it is visible
  const tab = tabs.get(path) ?? createPage(url, topPage)
  tabs.set(path, tab)
  return tab
}

const isTab = (url: string) => findRoute(pathOf(url))?.tab === true

function show(next: readonly Page[], animation: typeof transition.value, previous?: Page) {
  transition.value = animation
  previousPage.value = previous
  stack.value = next
}

/** Call it when a swipe or the browser has already animated the closing page. */
export function skipAnimation() {
  transition.value = 'none'
  previousPage.value = undefined
}

export function push(url: string) {
  if (isTab(url)) throw new Error(`"${pathOf(url)}" is a tab page; switch to it`)
  show([...stack.value, getOrCreatePage(url)], 'forward')
}

export function replaceTop(url: string) {
  if (isTab(url)) throw new Error(`"${pathOf(url)}" is a tab page; switch to it`)
  show([...stack.value.slice(0, -1), getOrCreatePage(url)], 'none')
}

export function showTab(url: string) {
  if (!isTab(url)) throw new Error(`"${pathOf(url)}" is not a tab page`)
  show([getOrCreatePage(url)], stack.value.length > 1 ? 'back' : 'none', topPage())
}

/** Closes all pages, including tabs, and opens this one. */
export function relaunch(url: string) {
  const route = findRoute(pathOf(url)) // checked first, so that a wrong address doesn't close the open pages
  if (!route) throw new Error(`page "${pathOf(url)}" is not found`)
  tabs.clear()
  show([getOrCreatePage(url)], 'none')
}

/** Closes the top pages until `depth` are left. */
export function popTo(depth: number) {
  show(stack.value.slice(0, Math.max(1, depth)), 'back', topPage())
}

/** Opens the addresses of a history entry. Keeps the pages that are already open. */
export function restore(urls: readonly string[], animation: typeof transition.value = 'none') {
  const validUrls = urls.filter(url => findRoute(pathOf(url)))
  const firstDifferentIndex = stack.value.findIndex((page, index) => page.url !== validUrls[index])
  const keptPages = stack.value.slice(0, firstDifferentIndex < 0 ? stack.value.length : firstDifferentIndex)
  const next = [...keptPages, ...validUrls.slice(keptPages.length).map(getOrCreatePage)]
  show(next.length ? next : [getOrCreatePage(startAddress())], animation)
}

/** Closes a page that others cover. The visible page doesn't change. */
export function removeCovered(page: Page) {
  stack.value = stack.value.filter(other => other !== page)
}

/**
 * When another user signs in, closes the previous user's pages. Only the visible page stays, above a new instance of
 * its tab.
 */
export function closeCoveredPages() {
  const top = topPage()
  if (!top) return
  const bottom = stack.value[0]!
  tabs.clear()
  if (top.route.tab) tabs.set(top.path, top)
  show(bottom !== top && bottom.route.tab ? [getOrCreatePage(bottom.url), top] : [top], 'none')
}
