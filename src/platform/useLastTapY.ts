import { onScopeDispose } from 'vue'

/** Returns a function that returns the vertical position of the last tap, in pixels from the top of the window. */
export function useLastTapY() {
  let lastY = 0
  const updatePosition = ({ clientY }: MouseEvent) => { lastY = clientY }
  window.addEventListener('click', updatePosition, { capture: true })
  onScopeDispose(() => window.removeEventListener('click', updatePosition, { capture: true }))
  return () => lastY
}
