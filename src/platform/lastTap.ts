import { onScopeDispose } from 'vue'

/** Answers how far down the window the last touch was, from 0 to 1. */
export function useLastTap() {
  let height = 0
  const remember = ({ clientY }: PointerEvent) => { height = clientY / window.innerHeight }
  window.addEventListener('pointerdown', remember, { capture: true, passive: true })
  onScopeDispose(() => window.removeEventListener('pointerdown', remember, { capture: true }))
  return () => height
}
