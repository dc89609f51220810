/**
 * Keeps the browser's history in step with the page stack, so that Back, Forward and a reload work as users expect. The stack
 * decides. Each history entry has the addresses of all pages up to its own.
 *
 * Below the first page lies one more entry, the doorstep. Without it, Back would leave the app instead of closing an open sheet.
 */
import { closeTopLayer } from './page'
import { goDownTo, hasSlidAway, pages, restore } from './stack'

interface Entry {
  /** How many pages are open at this entry. 0: the doorstep. */
  depth: number
  urls: string[]
  /** Whether the history begins with a doorstep. */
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
  // After a return to the doorstep, the first page opens, and the next tap adds a new doorstep.
  here = remembered?.depth ? remembered : { depth: 1, urls: [], doorstep: false }
  started = true
  void keepInStep()

  window.addEventListener('popstate', (event) => {
    const entry = asEntry(event.state)
    if (!entry) return // an anchor, not an entry of ours
    here = entry
    if (arrived) return arrived()
    const steps = entry.depth - pages.value.length
    if (steps === 0) return
    if (steps < 0 && (closeTopLayer() || !mayLeave())) return void comeBack(-steps)
    if (entry.depth === 0) return history.back()
    if (steps > 0) restore(entry.urls, 'forward')
    else goDownTo(entry.depth)
    // The browser may have animated the page already. Older browsers don't tell.
    if ((event as { hasUAVisualTransition?: boolean }).hasUAVisualTransition !== false) hasSlidAway()
    void keepInStep()
  })

  // The browser's Back skips entries that were added before the first tap, so the doorstep is added with that.
  for (const touch of ['click', 'keyup']) window.addEventListener(touch, layDoorstep, { capture: true, passive: true })
}

function layDoorstep() {
  if (working || pages.value.length > 1 || (here.doorstep && here.depth === 1)) return
  write('replaceState', { depth: 0, urls: pages.value.map(page => page.url), doorstep: true })
  void keepInStep()
}

/** Returns to the previous entry after a Back that didn't close the page. The browser's next Back would skip a newly pushed entry. */
async function comeBack(steps: number) {
  working = true
  await go(steps)
  working = false
  void keepInStep()
}

/** Removes the entries of the browser's Forward button, because they can be another user's pages. */
export function forgetWayAhead() {
  beginsAnew = true
  void keepInStep()
}

/** Moves the browser's history to the state of the stack, one step at a time, because `history.go` is asynchronous. */
export async function keepInStep() {
  if (working || !started) return
  working = true
  try {
    for (;;) {
      const urls = pages.value.map(page => page.url)
      const { depth, doorstep } = here
      if (depth > urls.length) {
        const furthest = 1 - history.length // browsers keep about fifty entries and drop older ones
        if (!await go(Math.max(urls.length - depth, furthest))) here = { ...here, depth: urls.length }
      } else if (depth < urls.length) {
        const fits = depth === 0 || here.urls.join('\n') === urls.slice(0, depth).join('\n')
        if (!fits) write('replaceState', { depth, urls: urls.slice(0, depth), doorstep })
        write('pushState', { depth: depth + 1, urls: urls.slice(0, depth + 1), doorstep })
      } else {
        if (here.urls.join('\n') !== urls.join('\n')) write('replaceState', { depth, urls, doorstep })
        if (!beginsAnew) return
        beginsAnew = false
        write('pushState', here) // replaces all forward entries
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

/** Returns whether the browser got there. It doesn't move if there is no such entry. */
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
