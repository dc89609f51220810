/** Runs what can wait until nobody is waiting for anything else. */
export function whenIdle(run: () => void) {
  if ('requestIdleCallback' in window) window.requestIdleCallback(run)
  else setTimeout(run, 500) // Safari
}
