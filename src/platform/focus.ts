import { watch, watchEffect } from 'vue'
import { topPage } from './pages'
import type { Page } from './pages'

const FOCUSABLE = 'button, a[href], input, textarea, [tabindex="0"], [contenteditable]'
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
    // Now in the place of the removed element.
    const successor = before ? before.nextElementSibling : parent?.firstElementChild
    // Tries the neighbours one after another, until one takes the focus.
    const isNeighbourFocused =
      !element?.isConnected &&
      [successor, after, before].some(
        neighbour => neighbour?.isConnected && isInViewport(neighbour) && focusWithin(neighbour),
      )
    if (!isNeighbourFocused && !tryFocus(parent?.closest('[tabindex]'))) focusOnPage()
  }
}

/** Tab stops at one radio button of a native group: the chosen one, if there is one. */
function isSkippedRadio(element: HTMLElement, container: Element) {
  if (!(element instanceof HTMLInputElement) || element.type !== 'radio' || element.checked) return false
  return (
    element !== document.activeElement &&
    container.querySelector(`input[name="${CSS.escape(element.name)}"]:checked`) !== null
  )
}

/** The elements that keys can focus, in their order on the page. */
const findFocusable = (container: Element, selector = FOCUSABLE) =>
  [...container.querySelectorAll<HTMLElement>(selector)].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.offsetParent,
  )

/** Keeps the focus in the panel: behind the last element, Tab goes on at the first one. */
function moveByTab(event: KeyboardEvent, panel: HTMLElement) {
  const { activeElement } = document
  const tabStops = findFocusable(panel).filter(element => !isSkippedRadio(element, panel))
  if (event.shiftKey) tabStops.reverse()
  const isWithin = panel.contains(activeElement) && panel !== activeElement
  if (isWithin && activeElement !== tabStops.at(-1)) return // the browser moves the focus itself
  event.preventDefault()
  tabStops[0]?.focus()
}

/** By how many elements each arrow key moves the focus. */
const ARROW_STEPS: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Returns the menu, row of tabs or radio group in which the arrow keys move, if there is one. */
function findArrowGroup(panel?: HTMLElement) {
  const { activeElement } = document
  if (activeElement?.matches('button[role=radio]')) return activeElement.closest('[role=radiogroup]')
  const group = activeElement?.matches('button') && activeElement.closest('[role=menu], [role=tablist]')
  if (group) return group
  // A menu that has just opened has the focus itself.
  return panel?.matches('[role=menu]') ? panel : undefined
}

/** Moves the focus within its group. In a radio group, this also chooses, as in a native one. */
function moveByArrow(event: KeyboardEvent, panel?: HTMLElement) {
  const group = findArrowGroup(panel)
  if (!group) return
  event.preventDefault()
  const isRadioGroup = group.matches('[role=radiogroup]')
  const elements = findFocusable(group, isRadioGroup ? '[role=radio]' : FOCUSABLE)
  const step = ARROW_STEPS[event.key]!
  const index = elements.indexOf(document.activeElement as HTMLElement)
  const firstInDirection = elements.at(step > 0 ? 0 : -1)
  const next = index < 0 ? firstInDirection : elements.at((index + step) % elements.length)
  next?.focus()
  if (isRadioGroup && next?.ariaChecked !== 'true') next?.click() // a click on a selected button may undo the selection
}

function onKeydown(event: KeyboardEvent) {
  const isTab = event.key === 'Tab'
  if (!isTab && !(event.key in ARROW_STEPS)) return
  document.documentElement.dataset.keys = '' // makes the focus visible
  /** The newest layer of the visible page. */
  const panel = layers.findLast(layer => !layer.panel.closest('[inert]'))?.panel
  if (!isTab) moveByArrow(event, panel)
  else if (panel) moveByTab(event, panel)
}

const isFocusLost = () => lastFocus?.element.isConnected === false && document.activeElement === document.body

/**
 * Starts to handle the focus for the whole app: the keys of `onKeydown`, and when the focused element is removed, such
 * as a deleted row, focuses its neighbour.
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
  document.addEventListener('keydown', onKeydown)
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

  watch(
    getShownPage,
    (_, previous) => {
      const focused = findFocusedElement()
      if (previous && containsElement(previous, focused)) restorers.set(previous, createFocusRestorer(focused))
    },
    { flush: 'sync' },
  ) // before the previous page becomes inert and loses the focus

  watch(
    getShownPage,
    page => {
      const { activeElement } = document
      // A dialog over all pages has the focus.
      const isDialogFocused = layers.some(({ panel }) => panel.contains(activeElement) && !panel.closest('main'))
      if (!page || isDialogFocused || containsElement(page, activeElement)) return
      const restoreFocus = restorers.get(page) ?? focusOnPage
      restorers.delete(page)
      restoreFocus()
    },
    { flush: 'post' },
  )
}

let hiddenElements = new Set<Element>()

/**
 * Hides everything below the open layers from screen readers, except toasts. Sets `aria-hidden` and not `inert`,
 * because `inert` would recalculate the styles of all these elements just when a sheet begins to move.
 */
function hideElementsBelow() {
  const previouslyHidden = hiddenElements
  hiddenElements = new Set(
    layers
      .filter(({ leavesPageVisible }) => !leavesPageVisible)
      .flatMap(layer => {
        const layersFromHere = layers.slice(layers.indexOf(layer))
        // The elements beside the panel, and those beside the overlay or page that contains it.
        const siblings = [layer.panel, layer.panel.parentElement!].flatMap(element => [
          ...element.parentElement!.children,
        ])
        return siblings.filter(
          element => !element.matches('[role=status]') && !layersFromHere.some(({ panel }) => element.contains(panel)),
        )
      }),
  )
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
