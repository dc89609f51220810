/** Runs low-priority work when the browser is idle. */
export function whenIdle(run: () => void) {
  if ('requestIdleCallback' in window) window.requestIdleCallback(run)
  else setTimeout(run, 500) // Safari
}
