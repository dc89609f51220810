import { onScopeDispose } from 'vue'

/** Returns a function that returns the last tap, or click by keyboard. */
export function useLastTap() {
  let lastTap: MouseEvent | undefined
  const update = (event: MouseEvent) => {
    lastTap = event
  }
  window.addEventListener('click', update, { capture: true })
  onScopeDispose(() => window.removeEventListener('click', update, { capture: true }))
  return () => lastTap
}
