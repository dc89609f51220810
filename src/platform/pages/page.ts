import { computed, hasInjectionContext, inject, markRaw, onBeforeMount, onScopeDispose, shallowReactive, shallowRef, toValue, watch } from 'vue'
import type { InjectionKey, MaybeRefOrGetter, Ref } from 'vue'
import { appInFront } from '../lifecycle'
import { pathOf, queryOf, withoutNames } from './address'
import { findRoute } from './routes'
import type { Address, Addresses, Route } from './routes'

/** One opened address. The same address opened twice is two pages. */
export interface Page<Query = Record<string, string>> {
  readonly id: number
  /** A way back after login, and what a reload opens; see `changeQuery`. */
  url: string
  readonly path: string
  /** Texts that anyone may have typed into the address. */
  readonly query: Readonly<Partial<Query>>
  readonly route: Route
  readonly title: Ref<string>
  /** On top of the stack, and the app in front. */
  readonly visible: Readonly<Ref<boolean>>
  /** It has been out of sight since it was opened. */
  readonly wasLeft: Ref<boolean>
  /** The page's own elements: all of it, what scrolls, and the places above and below that. */
  readonly frame: Ref<HTMLElement | undefined>
  readonly scroller: Ref<HTMLElement | undefined>
  readonly head: Ref<HTMLElement | undefined>
  readonly foot: Ref<HTMLElement | undefined>
  readonly handlers: {
    pullDown: Set<() => unknown>
    reachBottom: Set<() => unknown>
    scroll: Set<(top: number) => void>
    leave: Set<() => boolean>
  }
}

let lastId = 0

export function createPage(url: string, topPage: () => Page | undefined): Page {
  const path = pathOf(url)
  const route = findRoute(path)
  if (!route) throw new Error(`page "${path}" is not found`)
  const page: Page = markRaw({
    id: ++lastId,
    url: withoutNames(url, route.told),
    path,
    query: Object.freeze(queryOf(url)),
    route,
    title: shallowRef(route.title ?? ''),
    visible: computed(() => topPage() === page && appInFront.value),
    wasLeft: shallowRef(false),
    frame: shallowRef<HTMLElement>(),
    scroller: shallowRef<HTMLElement>(),
    head: shallowRef<HTMLElement>(),
    foot: shallowRef<HTMLElement>(),
    handlers: { pullDown: new Set(), reachBottom: new Set(), scroll: new Set(), leave: new Set() },
  })
  return page
}

export const pageKey: InjectionKey<Page> = Symbol('page')

type NamesIn<A extends Address> = [A] extends [never] ? Record<string, never> : { [Name in Addresses[A]]: string }

/**
 * The page that this component belongs to. A screen says its own address, and can read just the names that stand in it:
 *
 *   const { query } = usePage<'/pages/chat/group_chat/join_settings'>()
 */
export function usePage<A extends Address = never>() {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage is for what stands on a page')
  return page as Page<NamesIn<A>>
}

/** Runs when the page is opened, and again whenever it is back in sight. */
export function onPageShow(run: () => unknown) {
  const { visible } = usePage()
  onBeforeMount(() => watch(visible, (seen) => { if (seen) run() }, { immediate: true }))
}

/** Runs when another page covers this one, the app goes to the background, or the page is closed. */
export function onPageHide(run: () => unknown) {
  const { visible } = usePage()
  let seen = false
  onBeforeMount(() => watch(visible, (now) => {
    if (seen && !now) run()
    seen = now
  }, { immediate: true }))
  onScopeDispose(() => { if (seen) run() })
}

/** Starts something when the page comes into sight, and stops it with the returned function when it goes. */
export function whilePageShows(start: () => () => void) {
  let stop: (() => void) | undefined
  onPageShow(() => {
    stop?.()
    stop = start()
  })
  onPageHide(() => {
    stop?.()
    stop = undefined
  })
}

/** Runs when the page is pulled down; the page shows that it refreshes until the answer is there. */
export const onPullDown = (run: () => unknown) => handle('pullDown', run)

/** Runs when little is left below. */
export const onReachBottom = (run: () => unknown) => handle('reachBottom', run)

export const onPageScroll = (run: (top: number) => void) => handle('scroll', run)

/** Asked before the page is left by going back; `false` keeps the person here. */
export const onLeaveAttempt = (mayLeave: () => boolean) => handle('leave', mayLeave)

function handle<Kind extends keyof Page['handlers']>(kind: Kind, run: Page['handlers'][Kind] extends Set<infer Handler> ? Handler : never) {
  const known = usePage().handlers[kind] as Set<typeof run>
  known.add(run)
  onScopeDispose(() => known.delete(run))
}

interface Layer {
  close: () => void
  /** Missing for what lies over all pages. */
  page?: Page
}

/** What is open over the pages, the newest last. */
const layers = shallowReactive<Layer[]>([])

/** While `open` holds, the Back button and the edge swipe call `close` and leave the page alone. */
export function closeOnBack(open: MaybeRefOrGetter<boolean>, close: () => void) {
  const layer = { close, page: hasInjectionContext() ? inject(pageKey, undefined) : undefined }
  watch(() => toValue(open), (now, _, stopWith) => {
    if (!now) return
    layers.push(layer)
    stopWith(() => { layers.splice(layers.indexOf(layer), 1) })
  }, { immediate: true })
}

/** What is open on a covered page waits there until somebody comes back. */
export const topLayer = () => layers.findLast(({ page }) => page?.visible.value !== false)

let isClearing = false
/** What is closed now has no use any more: nobody is asked whether they want to. */
export const isCleared = () => isClearing

/** Closes all that is open over this page. */
export function closeLayers(page: Page) {
  isClearing = true
  for (const layer of layers.filter(open => open.page === page).reverse()) layer.close()
  isClearing = false
}

/** `false` when nothing is open. */
export function closeTopLayer() {
  const layer = topLayer()
  layer?.close()
  return layer !== undefined
}
