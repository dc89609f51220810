/** Elements that can have the focus. */
export const FOCUSABLE = 'button, a[href], input, textarea, [tabindex="0"], [contenteditable]'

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

/**
 * Handles Tab and the arrow keys. `panel` is the open menu, sheet or dialog. Without one, the browser handles Tab
 * itself.
 */
export function moveFocusByKey(event: KeyboardEvent, panel?: HTMLElement) {
  const isTab = event.key === 'Tab'
  if (!isTab && !(event.key in ARROW_STEPS)) return
  document.documentElement.dataset.keys = '' // makes the focus visible
  if (!isTab) moveByArrow(event, panel)
  else if (panel) moveByTab(event, panel)
}
