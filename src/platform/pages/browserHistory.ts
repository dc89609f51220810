/**
 * Keeps the browser's history in step with the page stack, so that Back, Forward and a reload do what a person
 * expects. The stack is the truth. Each history entry holds the addresses from the bottom page up to its own.
 *
 * Below the bottom page lies a doorstep, an entry of its own: without it, Back would leave the app
 * and not only close an open sheet there.
 */
import { closeTopLayer } from './page'
import { goDownTo, hasSlidAway, pages, restore } from './stack'

interface Entry {
  /** How many pages are open here; 0 is the doorstep. */
  depth: number
  urls: string[]
  /** Whether a doorstep lies at the bottom. */
  doorstep: boolean
}

let here: Entry = { depth: 1, urls: [], doorstep: false }
let started = false
let working = false
let arrived: (() => void) | undefined
let beginsAnew = false

export function startBrowserHistory(mayLeave: () => boolean) {
  const remembered = asEntry(history.state)
  restore(remembered?.urls ?? [location.pathname + location.search])
  // Somebody who comes back onto the doorstep stands on the page again; the next touch lays a new one.
  here = remembered?.depth ? remembered : { depth: 1, urls: [], doorstep: false }
  started = true
  void keepInStep()

  window.addEventListener('popstate', (event) => {
    const entry = asEntry(event.state)
    if (!entry) return // an anchor: nothing of ours
    here = entry
    if (arrived) return arrived()
    const steps = entry.depth - pages.value.length
    if (steps === 0) return
    if (steps < 0 && (closeTopLayer() || !mayLeave())) return void comeBack(-steps)
    if (entry.depth === 0) return history.back()
    if (steps > 0) restore(entry.urls, 'forward')
    else goDownTo(entry.depth)
    // The browser may have slid the page already; older ones don't say.
    if ((event as { hasUAVisualTransition?: boolean }).hasUAVisualTransition !== false) hasSlidAway()
    void keepInStep()
  })

  // The browser's Back skips entries that were made before the first touch, so the doorstep waits for it.
  for (const touch of ['click', 'keyup']) window.addEventListener(touch, layDoorstep, { capture: true, passive: true })
}

function layDoorstep() {
  if (working || pages.value.length > 1 || (here.doorstep && here.depth === 1)) return
  write('replaceState', { depth: 0, urls: pages.value.map(page => page.url), doorstep: true })
  void keepInStep()
}

/** The entry is still there: going to it keeps it, and pushing another would be skipped by the next Back. */
async function comeBack(steps: number) {
  working = true
  await go(steps)
  working = false
  void keepInStep()
}

/** The browser's Forward leads no more to what was open: the phone may belong to somebody else by now. */
export function forgetWayAhead() {
  beginsAnew = true
  void keepInStep()
}

/** Brings the browser where the stack is, one step after the other: a `go` only counts once it has arrived. */
export async function keepInStep() {
  if (working || !started) return
  working = true
  try {
    for (;;) {
      const urls = pages.value.map(page => page.url)
      const { depth, doorstep } = here
      if (depth > urls.length) {
        const furthest = 1 - history.length // browsers keep some fifty entries and forget older ones
        if (!await go(Math.max(urls.length - depth, furthest))) here = { ...here, depth: urls.length }
      } else if (depth < urls.length) {
        const fits = depth === 0 || here.urls.join('\n') === urls.slice(0, depth).join('\n')
        if (!fits) write('replaceState', { depth, urls: urls.slice(0, depth), doorstep })
        write('pushState', { depth: depth + 1, urls: urls.slice(0, depth + 1), doorstep })
      } else {
        if (here.urls.join('\n') !== urls.join('\n')) write('replaceState', { depth, urls, doorstep })
        if (!beginsAnew) return
        beginsAnew = false
        write('pushState', here) // takes the place of all that lay ahead, and leads nowhere
        await go(-1)
      }
    }
  } catch (error) {
    console.warn('[pages] the browser keeps no further history', error)
  } finally {
    working = false
  }
}

function write(how: 'pushState' | 'replaceState', entry: Entry) {
  here = entry
  history[how](entry, '', entry.urls.at(-1))
}

/** Answers whether the browser got there; it stays where it is when there is no such entry. */
async function go(steps: number) {
  const moved = await new Promise<boolean>((resolve) => {
    const patience = setTimeout(resolve, 2000, false)
    arrived = () => {
      clearTimeout(patience)
      resolve(true)
    }
    history.go(steps)
  })
  arrived = undefined
  return moved
}

function asEntry(state: unknown): Entry | undefined {
  const { depth, urls, doorstep } = (state ?? {}) as Partial<Entry>
  if (typeof depth !== 'number' || !Array.isArray(urls) || !urls.every(url => typeof url === 'string')) return undefined
  return { depth, urls, doorstep: doorstep === true }
}
