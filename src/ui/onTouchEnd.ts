/**
 * For `touchstart`: runs once when that finger is lifted, or when the system cancels the touch. It also runs if the touched element has
 * left the page meanwhile. Such events don't bubble, so a listener on a parent would miss them.
 */
export function onTouchEnd({ target }: TouchEvent, run: (event: Event) => void) {
  const controller = new AbortController()
  for (const type of ['touchend', 'touchcancel']) {
    target!.addEventListener(type, (event) => {
      controller.abort()
      run(event)
    }, { signal: controller.signal })
  }
}
