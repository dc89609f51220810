import { computed, inject, markRaw, onBeforeMount, onScopeDispose, shallowRef, watch } from 'vue'
import type { InjectionKey, Ref } from 'vue'
import { isAppInForeground } from '../lifecycle'
import { pathOf, queryOf, removeFromQuery } from './address'
import { findRoute } from './routes'
import type { Address, Addresses, Route } from './routes'

/** An open page. If the same address is opened twice, there are two pages. */
export interface Page<Query = Record<string, string>> {
  readonly id: number
  /** A reload and the return after a login open this address. `changeQuery` changes it. */
  url: string
  readonly path: string
  /** Anyone can write an address, so the values can be any text. */
  readonly query: Readonly<Partial<Query>>
  readonly route: Route
  readonly title: Ref<string>
  /** The page is on top of the stack, and the app is in the foreground. */
  readonly visible: Readonly<Ref<boolean>>
  /** Whether the page was covered or in the background at least once since it was opened. */
  readonly wasLeft: Ref<boolean>
  /** The page's elements: the whole page, its scroller, and the areas above and below that. */
  readonly element: Ref<HTMLElement | undefined>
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
    url: removeFromQuery(url, route.privateQuery), // users share addresses; `query` keeps the private names
    path,
    query: Object.freeze(queryOf(url)),
    route,
    title: shallowRef(route.title ?? ''),
    visible: computed(() => topPage() === page && isAppInForeground.value),
    wasLeft: shallowRef(false),
    element: shallowRef<HTMLElement>(),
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
 * The page of this component. With the page's own address as type, `query` has exactly its names:
 *
 *   const { query } = usePage<'/pages/chat/group_chat/join_settings'>()
 */
export function usePage<A extends Address = never>() {
  const page = inject(pageKey)
  if (!page) throw new Error('usePage only works in components of a page')
  return page as Page<NamesIn<A>>
}

/** Runs when the page opens, and whenever it becomes visible again. */
export function onPageShow(run: () => unknown) {
  const { visible } = usePage()
  // After the component's setup, because `run` may use what is defined further down.
  onBeforeMount(() =>
    watch(
      visible,
      isVisible => {
        if (isVisible) run()
      },
      { immediate: true },
    ),
  )
}

/** Runs when another page covers this one, the app goes to the background, or the page is closed. */
export function onPageHide(run: () => unknown) {
  const { visible } = usePage()
  let wasVisible = false
  onBeforeMount(() =>
    watch(
      visible,
      isVisible => {
        if (wasVisible && !isVisible) run()
        wasVisible = isVisible
      },
      { immediate: true },
    ),
  )
  onScopeDispose(() => {
    if (wasVisible) run()
  })
}

/** Starts something when the page becomes visible. Stops it with the returned function when the page is hidden. */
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

/** Runs when the user pulls the page down. The page shows a spinner until `run` has settled. */
export const onPullDown = (run: () => unknown) => addPageHandler('pullDown', run)

/** Runs when the user has scrolled near the end of the page. */
export const onReachBottom = (run: () => unknown) => addPageHandler('reachBottom', run)

export const onPageScroll = (run: (top: number) => void) => addPageHandler('scroll', run)

/** Runs before the user leaves the page with Back. `false` keeps it open. */
export const onLeaveAttempt = (mayLeave: () => boolean) => addPageHandler('leave', mayLeave)

function addPageHandler<Kind extends keyof Page['handlers']>(
  kind: Kind,
  run: Page['handlers'][Kind] extends Set<infer Handler> ? Handler : never,
) {
  const handlers = usePage().handlers[kind] as Set<typeof run>
  handlers.add(run)
  onScopeDispose(() => handlers.delete(run))
}
