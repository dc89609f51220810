import { watch, watchEffect } from 'vue'
import { FOCUSABLE, moveFocusByKey } from './focusKeys'
import { topPage } from './pages'
import type { Page } from './pages'

const TEXT_FIELDS = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable]'

/** An open menu, sheet or dialog. */
interface Layer {
  panel: HTMLElement
  /** Focuses the element that had the focus before the layer opened. */
  restoreFocus: () => void
  leavesPageVisible: boolean
}

/** The open layers, the newest last. */
const layers: Layer[] = []

/**
 * Returns whether the element has the focus now. On a phone, text fields don't get it, because the keyboard would open.
 */
function tryFocus(element?: Element | null) {
  if (!(element instanceof HTMLElement) || (element.matches(TEXT_FIELDS) && matchMedia('(pointer: coarse)').matches))
    return false
  element.focus({ preventScroll: true })
  return document.activeElement === element
}

/** Focuses this element or the first one in it that can have the focus. */
export const focusWithin = (element?: Element | null) =>
  tryFocus(element?.matches(FOCUSABLE) ? element : element?.querySelector(FOCUSABLE))

const focusOnPage = () => tryFocus(topPage()?.scroller.value)

/**
 * The last tapped button. Safari doesn't focus it, but an element around it, or nothing. Any later focus resets this.
 */
let tappedButton: Element | null = null

/** The element that had the focus last. `restoreFocus` focuses it again, or its neighbour if it was removed. */
let lastFocus: { element: Element; restoreFocus: () => void } | undefined

function findFocusedElement() {
  const { activeElement } = document
  return tappedButton && activeElement?.contains(tappedButton) ? tappedButton : activeElement
}

const isInViewport = (element: Element) => {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom > 0 && top < window.innerHeight
}

const tryFocusNeighbour = (element?: Element | null) =>
  element?.isConnected && isInViewport(element) && focusWithin(element)

/**
 * Returns a function that focuses this element again, or, if it was removed, the element that is now in its place, or a
 * neighbour.
 */
function createFocusRestorer(element: Element | null) {
  const layer = layers.findLast(({ panel }) => panel.contains(element))
  /**
   * From the element up to its page, or to the document: each parent, and the siblings of the child that leads to the
   * element. Another page is no neighbour: it gets the focus as a whole, so that screen readers say its name.
   */
  const positions: { parent: Element; before: Element | null; after: Element | null }[] = []
  for (let node = element; node?.parentElement && !node.parentElement.matches('main'); node = node.parentElement) {
    positions.push({ parent: node.parentElement, before: node.previousElementSibling, after: node.nextElementSibling })
  }

  return function restoreFocus(): void {
    if (layer && !layers.includes(layer)) return layer.restoreFocus() // the layer around the element has closed
    if (tryFocus(element)) return
    const { parent, before, after } = positions.find(position => position.parent.isConnected) ?? {}
    const wasRemoved = !element?.isConnected
    const successor = before ? before.nextElementSibling : parent?.firstElementChild // now in the element's place
    if (wasRemoved && [successor, after, before].some(tryFocusNeighbour)) return
    if (!tryFocus(parent?.closest('[tabindex]'))) focusOnPage()
  }
}

const isFocusLost = () => lastFocus?.element.isConnected === false && document.activeElement === document.body

/**
 * Starts to handle the focus for the whole app. Tab and the arrow keys move it. When the focused element is removed,
 * such as a deleted row, its neighbour gets the focus.
 */
export function startFocusManagement() {
  // A ResizeObserver also fires when its element leaves the document.
  const removalObserver = new ResizeObserver(() => {
    if (isFocusLost()) lastFocus!.restoreFocus()
  })
  document.addEventListener('focusin', ({ target }) => {
    const element = target as Element
    tappedButton = null
    lastFocus = { element, restoreFocus: createFocusRestorer(element) }
    removalObserver.disconnect()
    removalObserver.observe(element)
  })
  document.addEventListener('keydown', event => {
    const visibleLayer = layers.findLast(({ panel }) => !panel.closest('[inert]'))
    moveFocusByKey(event, visibleLayer?.panel)
  })
  document.addEventListener(
    'click',
    ({ target }) => {
      tappedButton = (target as Element).closest('button, a')
    },
    { capture: true, passive: true },
  )
}

/**
 * Focuses each page that opens, so that screen readers say its name. On the way back, restores the focus that the page
 * had. `getShownPage` returns the visible page once it has content.
 */
export function focusOpenedPages(getShownPage: () => Page | undefined) {
  const restorers = new WeakMap<Page, () => void>()
  const containsElement = (page: Page, element: Element | null) => page.element.value?.contains(element) === true

  watchEffect(() => {
    document.title = [topPage()?.title.value, 'Orvane'].filter(Boolean).join(' - ')
  })

  function saveFocus(page?: Page) {
    const focused = findFocusedElement()
    if (page && containsElement(page, focused)) restorers.set(page, createFocusRestorer(focused))
  }

  function focusPage(page?: Page) {
    const { activeElement } = document
    const isDialogOverPages = ({ panel }: Layer) => !panel.closest('main')
    const isDialogFocused = layers.some(layer => isDialogOverPages(layer) && layer.panel.contains(activeElement))
    if (!page || isDialogFocused || containsElement(page, activeElement)) return
    const restoreFocus = restorers.get(page) ?? focusOnPage
    restorers.delete(page)
    restoreFocus()
  }

  // `sync`: before the previous page becomes inert and loses the focus.
  watch(getShownPage, (_, previousPage) => saveFocus(previousPage), { flush: 'sync' })
  watch(getShownPage, page => focusPage(page), { flush: 'post' })
}

/**
 * The elements that an open layer covers: those beside its panel, and those beside the overlay or page that contains
 * the panel. Newer layers and toasts aren't covered.
 */
function findCoveredElements(layer: Layer) {
  const layersFromHere = layers.slice(layers.indexOf(layer))
  const isCovered = (element: Element) =>
    !element.matches('[role=status]') && !layersFromHere.some(({ panel }) => element.contains(panel))
  const container = layer.panel.parentElement!
  return [...container.children, ...container.parentElement!.children].filter(isCovered)
}

let hiddenElements = new Set<Element>()

/**
 * Hides everything below the open layers from screen readers, except toasts. Sets `aria-hidden` and not `inert`,
 * because `inert` would recalculate the styles of all these elements just when a sheet begins to move.
 */
function hideElementsBelow() {
  const previouslyHidden = hiddenElements
  hiddenElements = new Set(layers.filter(({ leavesPageVisible }) => !leavesPageVisible).flatMap(findCoveredElements))
  for (const element of previouslyHidden) if (!hiddenElements.has(element)) element.removeAttribute('aria-hidden')
  for (const element of hiddenElements) element.setAttribute('aria-hidden', 'true')
}

/** In Safari, the caret stays in an editable element that has lost the focus, and a keyboard goes on typing there. */
function releaseCaret(panel: HTMLElement) {
  const selection = getSelection()
  const caret = selection?.anchorNode
  const editable = (caret instanceof Element ? caret : caret?.parentElement)?.closest('[contenteditable]')
  if (editable && !panel.contains(editable)) selection!.removeAllRanges()
}

/**
 * Moves the focus into a newly opened layer, and hides the rest of the page from screen readers. Returns a function
 * that undoes both. `leavesPageVisible`: the layer leaves a part of the page free, so the page isn't hidden.
 */
export function trapFocus(panel: HTMLElement, leavesPageVisible = false) {
  // If the focused element was just removed, its neighbour gets the focus when the layer closes, unless the user has
  // tapped a button since.
  const restoreFocus =
    isFocusLost() && !tappedButton ? lastFocus!.restoreFocus : createFocusRestorer(findFocusedElement())
  const layer: Layer = { panel, leavesPageVisible, restoreFocus }
  layers.push(layer)
  panel.focus({ preventScroll: true })
  releaseCaret(panel)
  hideElementsBelow()
  return () => {
    layers.splice(layers.indexOf(layer), 1)
    hideElementsBelow()
    const { activeElement } = document
    if (!activeElement || activeElement === document.body || panel.contains(activeElement)) layer.restoreFocus()
  }
}
