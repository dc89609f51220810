import { onScopeDispose } from 'vue'

/** Returns a function that tells the vertical position of the last tap, in pixels from the top of the window. */
export function useLastTap() {
  let height = 0
  const remember = ({ clientY }: MouseEvent) => { height = clientY }
  window.addEventListener('click', remember, { capture: true })
  onScopeDispose(() => window.removeEventListener('click', remember, { capture: true }))
  return () => height
}
