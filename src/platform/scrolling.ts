/** Milliseconds. */
const SCROLL_INTERVAL = 100

/**
 * Calls `look` every 100 milliseconds while the user scrolls, and once afterwards. Handling every scroll event would cost a slow phone
 * a tenth of its time. `moved` runs at once when scrolling begins. Returns a function that stops this.
 */
export function watchScrolling(scroller: HTMLElement, look: () => void, moved?: () => void) {
  let pause: ReturnType<typeof setTimeout> | undefined
  const listen = () => scroller.addEventListener('scroll', wait, { once: true, passive: true })

  function wait() {
    moved?.()
    pause = setTimeout(() => {
      listen()
      look()
    }, SCROLL_INTERVAL)
  }

  listen()
  return () => {
    clearTimeout(pause)
    scroller.removeEventListener('scroll', wait)
  }
}
