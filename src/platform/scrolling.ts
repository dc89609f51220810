/** Milliseconds between two calls of `onScroll`. */
const SCROLL_INTERVAL = 100

/**
 * Calls `onScroll` every 100 milliseconds while the user scrolls, and once afterwards. Handling every scroll event
 * would cost a slow phone a tenth of its time. `onStart` runs at once when scrolling begins, and again after each
 * `onScroll` if it goes on. Returns a function that ends all calls.
 */
export function watchScrolling(scroller: HTMLElement, onScroll: () => void, onStart?: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const listen = () => scroller.addEventListener('scroll', handleScroll, { once: true, passive: true })

  function handleScroll() {
    onStart?.()
    timer = setTimeout(() => {
      listen()
      onScroll()
    }, SCROLL_INTERVAL)
  }

  listen()
  return () => {
    clearTimeout(timer)
    scroller.removeEventListener('scroll', handleScroll)
  }
}
