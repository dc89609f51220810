/** Milliseconds. A page with an endless animation is never idle. */
const LONGEST_WAIT = 2000

/** Runs low-priority work when the browser is idle. */
export function whenIdle(run: () => void) {
  if ('requestIdleCallback' in window) window.requestIdleCallback(run, { timeout: LONGEST_WAIT })
  else setTimeout(run, 500) // Safari
}
