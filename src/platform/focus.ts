import { watch, watchEffect } from 'vue'
import { topPage } from './pages'
import type { Page } from './pages'

const STOPS = 'button, a[href], input, textarea, [tabindex="0"], [contenteditable]'
const FIELDS = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable]'

/** An open menu, sheet or dialog. `back` returns the focus to where it was before. */
interface Layer { panel: HTMLElement, back: () => void, isBeside: boolean }

/** The newest is last. */
const layers: Layer[] = []

/** Returns whether the element has the focus now. On a phone, fields are left out, because the keyboard would open. */
function focusOn(element?: Element | null) {
  if (!(element instanceof HTMLElement) || (element.matches(FIELDS) && matchMedia('(pointer: coarse)').matches)) return false
  element.focus({ preventScroll: true })
  return document.activeElement === element
}

/** Focuses the first element there that can have the focus. */
export const focusWithin = (part?: Element | null) => focusOn(part?.matches(STOPS) ? part : part?.querySelector(STOPS))

const focusOnPage = () => focusOn(topPage()?.scroller.value)

/** The last tapped button, because Safari doesn't focus it. Any later focus resets this. */
let tapped: Element | null = null

/** The element that had the focus last, and a function that returns there when it is gone. */
let last: { element: Element, back: () => void } | undefined

function findFocus() {
  const { activeElement } = document
  return tapped && activeElement?.contains(tapped) ? tapped : activeElement
}

const isInSight = (element: Element) => {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom > 0 && top < window.innerHeight
}

/** Returns a function that focuses this element again, or, if it is gone, its successor or a neighbour. */
function placeOf(element: Element | null) {
  const layer = layers.findLast(({ panel }) => panel.contains(element))
  const way: { around: Element, before: Element | null, after: Element | null }[] = []
  for (let at = element; at?.parentElement; at = at.parentElement) way.push({ around: at.parentElement, before: at.previousElementSibling, after: at.nextElementSibling })

  return function back(): void {
    if (layer && !layers.includes(layer)) return layer.back()
    if (focusOn(element)) return
    const { around, before, after } = way.find(step => step.around.isConnected) ?? {}
    const instead = before ? before.nextElementSibling : around?.firstElementChild
    const isBeside = !element?.isConnected && [instead, after, before].some(one => one?.isConnected && isInSight(one) && focusWithin(one))
    if (!isBeside && !focusOn(around?.closest('[tabindex]'))) focusOnPage()
  }
}

const STEPS: Record<string, number> = { Tab: 1, ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/**
 * The Tab key stays within the newest layer of the visible page. The arrow keys move in a menu or a row of tabs, and in a radio
 * group they also choose, as in a native one.
 */
function stayInside(event: KeyboardEvent) {
  const panel = layers.findLast(layer => !layer.panel.closest('[inert]'))?.panel
  const isTab = event.key === 'Tab'
  if (isTab || event.key.startsWith('Arrow')) document.documentElement.dataset.keys = ''
  const { activeElement } = document
  const chooses = !isTab && activeElement?.matches('button[role=radio]')
  const row = activeElement?.matches('button') && activeElement.closest(chooses ? '[role=radiogroup]' : '[role=menu], [role=tablist]')
  const around = isTab ? panel : row || (panel?.matches('[role=menu]') && panel)
  const step = isTab && event.shiftKey ? -1 : STEPS[event.key]
  if (!around || !step) return
  const stops = [...around.querySelectorAll<HTMLElement>(chooses ? '[role=radio]' : STOPS)].filter(stop => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.offsetParent)
  const isBetween = around !== activeElement && around.contains(activeElement) && activeElement !== stops.at(step < 0 ? 0 : -1)
  if (isTab && isBetween) return // the browser moves the focus itself
  event.preventDefault()
  const place = stops.indexOf(activeElement as HTMLElement)
  const next = stops.at(place < 0 ? Math.min(0, step) : (place + step) % stops.length)
  next?.focus()
  if (chooses && next?.ariaChecked !== 'true') next?.click() // a click on a chosen one may undo the choice
}

const hasVanished = () => last?.element.isConnected === false && document.activeElement === document.body

/** When the focused element is removed, such as a deleted row, focuses its neighbour. */
export function keepFocus() {
  // A ResizeObserver also fires when its element leaves the document.
  const watcher = new ResizeObserver(() => { if (hasVanished()) last!.back() })
  document.addEventListener('focusin', ({ target }) => {
    const element = target as Element
    tapped = null
    last = { element, back: placeOf(element) }
    watcher.disconnect()
    watcher.observe(element)
  })
  document.addEventListener('keydown', stayInside)
  document.addEventListener('click', ({ target }) => { tapped = (target as Element).closest('button, a') }, { capture: true, passive: true })
}

/** Focuses each page that opens, so that screen readers say its name. On the way back, restores the focus that the page had. */
export function leadFocus(shown: () => Page | undefined) {
  const places = new WeakMap<Page, () => void>()
  const holds = (page: Page, element: Element | null) => page.frame.value?.contains(element) === true

  watchEffect(() => { document.title = [topPage()?.title.value, 'Orvane'].filter(Boolean).join(' - ') })

  watch(shown, (_, left) => {
    const focused = findFocus()
    if (left && holds(left, focused)) places.set(left, placeOf(focused))
  }, { flush: 'sync' })

  watch(shown, (page) => {
    const { activeElement } = document
    const isAsked = layers.some(({ panel }) => panel.contains(activeElement) && !panel.closest('main')) // a dialog over all pages has the focus
    if (!page || isAsked || holds(page, activeElement)) return
    const back = places.get(page) ?? focusOnPage
    places.delete(page)
    back()
  }, { flush: 'post' })
}

let muted = new Set<Element>()

/**
 * Hides everything below the open layers from screen readers, except toasts. `inert` would recalculate the styles of all these
 * elements just when a sheet begins to move.
 */
function muteBelow() {
  const before = muted
  muted = new Set(layers.filter(({ isBeside }) => !isBeside).flatMap(({ panel }) => {
    const newer = layers.slice(layers.findIndex(layer => layer.panel === panel))
    const around = [panel, panel.parentElement!].flatMap(part => [...part.parentElement!.children])
    return around.filter(part => !part.matches('[role=status]') && !newer.some(layer => part.contains(layer.panel)))
  }))
  for (const part of before) if (!muted.has(part)) part.removeAttribute('aria-hidden')
  for (const part of muted) part.setAttribute('aria-hidden', 'true')
}

/**
 * Moves the focus into a newly opened layer, and hides the rest of the page from screen readers. Returns a function that undoes both.
 * `isBeside`: the layer leaves a part of the page free, so the page isn't hidden.
 */
export function holdFocus(panel: HTMLElement, isBeside = false) {
  const layer = { panel, isBeside, back: hasVanished() && !tapped ? last!.back : placeOf(findFocus()) }
  layers.push(layer)
  panel.focus({ preventScroll: true })
  muteBelow()
  return () => {
    layers.splice(layers.indexOf(layer), 1)
    muteBelow()
    const { activeElement } = document
    if (!activeElement || activeElement === document.body || panel.contains(activeElement)) layer.back()
  }
}
