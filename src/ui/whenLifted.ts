/**
 * For `touchstart`: runs once when that finger is lifted, or when the system takes the touch away (`touchcancel`).
 * It also runs when what was touched has left the page meanwhile; nobody further up hears of such a touch.
 */
export function whenLifted({ target }: TouchEvent, run: (event: Event) => void) {
  const over = new AbortController()
  for (const type of ['touchend', 'touchcancel']) {
    target!.addEventListener(type, (event) => {
      over.abort()
      run(event)
    }, { signal: over.signal })
  }
}
