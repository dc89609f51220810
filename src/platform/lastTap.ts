import { onScopeDispose } from 'vue'

/** Answers how far down the window the last tap was, in px. */
export function useLastTap() {
  let height = 0
  const remember = ({ clientY }: MouseEvent) => { height = clientY }
  window.addEventListener('click', remember, { capture: true })
  onScopeDispose(() => window.removeEventListener('click', remember, { capture: true }))
  return () => height
}
