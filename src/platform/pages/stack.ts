import { computed, shallowReactive, shallowRef } from 'vue'
import { pathOf } from './address'
import { createPage, type Page } from './page'
import { findRoute, startAddress } from './routes'

/** The opened pages, from the bottom to the one in sight. */
const stack = shallowRef<readonly Page[]>([])

/** Tab pages live on while another tab is shown. */
const tabs = shallowReactive(new Map<string, Page>())

/** How the last change should look: a page slides in, slides away, or is simply there. */
export const movement = shallowRef<'forward' | 'back' | 'none'>('none')

/** The page that was left for the one on top; it can stay in sight until that has something to show. */
export const leftPage = shallowRef<Page>()

export const pages = computed(() => stack.value)
export const topPage = () => stack.value.at(-1)

/**
 * Everything that stays in the document: the tabs, then what lies over them. The tabs keep their order, whichever is
 * shown: a page that changes its place there forgets how far it was scrolled.
 */
export const livingPages = computed(() => [...tabs.values(), ...stack.value.filter(page => !page.route.tab)])

function pageFor(url: string) {
  const path = pathOf(url)
  if (!findRoute(path)?.tab) return createPage(url, topPage)
  const tab = tabs.get(path) ?? createPage(url, topPage)
  tabs.set(path, tab)
  return tab
}

const isTab = (url: string) => findRoute(pathOf(url))?.tab === true

function show(next: readonly Page[], how: typeof movement.value, left?: Page) {
  movement.value = how
  leftPage.value = left
  stack.value = next
}

/** A finger or the browser has slid the page away before it was closed. */
export function hasSlidAway() {
  movement.value = 'none'
  leftPage.value = undefined
}

export function push(url: string) {
  if (isTab(url)) throw new Error(`"${pathOf(url)}" is a tab page; switch to it`)
  show([...stack.value, pageFor(url)], 'forward')
}

export function replaceTop(url: string) {
  if (isTab(url)) throw new Error(`"${pathOf(url)}" is a tab page; switch to it`)
  show([...stack.value.slice(0, -1), pageFor(url)], 'none')
}

export function showTab(url: string) {
  if (!isTab(url)) throw new Error(`"${pathOf(url)}" is not a tab page`)
  show([pageFor(url)], stack.value.length > 1 ? 'back' : 'none', topPage())
}

/** Every page closes, the tabs too, and the app goes on with this one. */
export function startOver(url: string) {
  const known = findRoute(pathOf(url)) // a wrong address must not cost the open pages
  if (!known) throw new Error(`page "${pathOf(url)}" is not found`)
  tabs.clear()
  show([pageFor(url)], 'none')
}

/** Leaves this many pages in the stack. */
export function goDownTo(depth: number) {
  show(stack.value.slice(0, Math.max(1, depth)), 'back', topPage())
}

/** Takes over the addresses that the browser remembers, and keeps the pages that still fit. */
export function restore(urls: readonly string[], how: typeof movement.value = 'none') {
  const usable = urls.filter(url => findRoute(pathOf(url)))
  const same = stack.value.findIndex((page, place) => page.url !== usable[place])
  const kept = stack.value.slice(0, same < 0 ? stack.value.length : same)
  const next = [...kept, ...usable.slice(kept.length).map(pageFor)]
  show(next.length ? next : [pageFor(startAddress())], how)
}

/** Takes away a page that another one covers; what is in sight stays as it is. */
export function removeCovered(page: Page) {
  stack.value = stack.value.filter(other => other !== page)
}

/** For a new login: what the former person left open closes. Only the page in sight stays, on a new tab page. */
export function forgetCoveredPages() {
  const top = topPage()
  if (!top) return
  const bottom = stack.value[0]!
  tabs.clear()
  if (top.route.tab) tabs.set(top.path, top)
  show(bottom !== top && bottom.route.tab ? [pageFor(bottom.url), top] : [top], 'none')
}
