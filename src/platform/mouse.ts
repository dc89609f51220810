/** On a desk, a mouse does what a finger does on a phone: it pulls, swipes and turns wheels. */
export function letMouseTouch() {
  if (!('ontouchstart' in globalThis)) void import('@vant/touch-emulator')
}

/** A mouse rests on it, or somebody is there by keyboard: then nothing moves away from under them. A finger leaves no such trace. */
export const isPointedAt = (element: Element) =>
  element.matches(matchMedia('(hover: hover)').matches ? ':hover, :has(:focus-visible)' : ':has(:focus-visible)')

/** Asked in the phone's settings: nothing moves by itself. */
export const wantsCalm = () => matchMedia('(prefers-reduced-motion: reduce)').matches
