import type { Component } from 'vue'
import { whenIdle } from '../idle'

/** One address of the app, and what its page looks like before any of its code is there. */
export interface Route {
  /** Absent where the page draws its own bar and needs no name. */
  title?: string
  /** Where the screen is: "account/Login" is features/account/pages/Login.vue. */
  file: string
  /** The names that may stand in the address. */
  query?: readonly string[]
  /** Those of them that the page is only told: for the person's own eyes, so they don't stay in an address that others get. */
  told?: readonly string[]
  /** Those that name what the page is about: the first one known is the title until the screen is loaded. `[]` leaves the title empty. */
  names?: readonly string[]
  /** Pages that people often open from here: their code is loaded ahead. */
  next?: readonly string[]
  /** Nothing without a login: who is signed out signs in first, and goes on to the page. */
  login?: true
  /** One of the five pages of the tab bar. They live on when another tab is shown. */
  tab?: true
  /** The page draws its own navigation bar. */
  ownBar?: true
  /** The page doesn't scroll as a whole; areas inside it may. */
  fixed?: true
  pullDown?: true
  noBounce?: true
  noScrollbar?: true
  noSwipeBack?: true
  /** The bar's colour where it isn't white: dark, the theme's, or a breath of it. */
  bar?: 'deep' | 'accent' | 'soft'
  /** A page of one kind of thing is white; the others are grey with white cards. */
  white?: true
  /** How near to its end, in px, the page asks for more. */
  reachBottom?: number
}

/**
 * Every address with the names of its query; `routes.ts` fills it in,
 * so that a wrong address or a wrong name doesn't compile.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Addresses {}

export type Address = keyof Addresses
export type QueryOf<A extends Address> = [Addresses[A]] extends [never]
  ? Record<string, never>
  : { [Name in Addresses[A]]?: string | number | boolean | undefined }

type LoadScreen = (route: Route) => Promise<Component>

let table: Record<string, Route> = {}
let load: LoadScreen
let start: () => string

/**
 * Tells the page stack what there is to open. `startWith` answers where the app begins: with the first address, unless
 * told otherwise.
 */
export function registerRoutes(routes: Record<string, Route>, loadScreen: LoadScreen, startWith = () => Object.keys(routes)[0]!) {
  table = routes
  load = loadScreen
  start = startWith
}

export const findRoute = (path: string): Route | undefined => Object.hasOwn(table, path) ? table[path] : undefined
export const loadScreen = (route: Route) => load(route)

/** Milliseconds after the app's start in which the first screen has the network and the processor for itself. */
const FIRST_SCREEN_TIME = 3000

/** Loads the code of the route's next pages, one after another, while the app is idle. */
export function loadNextScreens({ next = [] }: Pick<Route, 'next'>) {
  const [path, ...others] = next
  if (path) setTimeout(() => whenIdle(async () => {
    await loadScreen(findRoute(path)!).catch(error => console.info(`[pages] ${path} isn't loaded yet`, error))
    loadNextScreens({ next: others })
  }), Math.max(0, FIRST_SCREEN_TIME - performance.now()))
}
export const startAddress = () => start()
export const tabAddresses = () => Object.keys(table).filter(path => table[path]!.tab)
