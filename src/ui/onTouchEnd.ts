/**
 * Call this in a listener for `touchstart`. `run` runs once, when the finger is lifted or the system cancels the touch,
 * even if the touched element has left the page meanwhile. The events of such an element don't bubble, so a listener on
 * its former parent would miss them.
 */
export function onTouchEnd({ target }: TouchEvent, run: (event: Event) => void) {
  const controller = new AbortController()
  for (const type of ['touchend', 'touchcancel']) {
    target!.addEventListener(
      type,
      event => {
        controller.abort()
        run(event)
      },
      { signal: controller.signal },
    )
  }
}
