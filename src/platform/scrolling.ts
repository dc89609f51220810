/** In ms. */
const PAUSE = 100

/**
 * Calls `look` while and after somebody scrolls, some times in a second: to be asked at every frame would cost a slow
 * phone a tenth of its work. `moved` is called at once when it begins to move. Answers how to stop.
 */
export function watchScrolling(scroller: HTMLElement, look: () => void, moved?: () => void) {
  let pause: ReturnType<typeof setTimeout> | undefined
  const listen = () => scroller.addEventListener('scroll', wait, { once: true, passive: true })

  function wait() {
    moved?.()
    pause = setTimeout(() => {
      listen()
      look()
    }, PAUSE)
  }

  listen()
  return () => {
    clearTimeout(pause)
    scroller.removeEventListener('scroll', wait)
  }
}
