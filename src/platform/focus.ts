const STOPS = 'button, input, textarea, [tabindex="0"], [contenteditable]'

/** Keeps the Tab key inside what has opened over a page. Answers how to let it go, back to where it was. */
export function holdFocus(panel: HTMLElement) {
  const before = document.activeElement as HTMLElement | null
  panel.focus({ preventScroll: true })
  panel.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab') return
    const stops = [...panel.querySelectorAll<HTMLElement>(STOPS)].filter(stop => !stop.matches(':disabled') && stop.offsetParent)
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
    const isAtEnd = document.activeElement === from || (event.shiftKey && document.activeElement === panel)
    if (!isAtEnd) return
    event.preventDefault()
    to?.focus()
  })
  return () => {
    const { activeElement } = document
    const isElsewhere = activeElement !== null && activeElement !== document.body && !panel.contains(activeElement)
    // A phone's keyboard would come up for a field.
    if (!isElsewhere && matchMedia('(pointer: fine)').matches) before?.focus({ preventScroll: true })
  }
}
