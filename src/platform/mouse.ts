/** Lets a mouse pull, swipe and turn wheels like a finger. */
export function emulateTouchWithMouse() {
  if (matchMedia('(any-pointer: fine)').matches)
    void import('./dragWithMouse').then(({ dragWithMouse }) => dragWithMouse())
  if (!('ontouchstart' in globalThis)) void import('@vant/touch-emulator')
}

/**
 * Whether the mouse is over the element or the keyboard focus is in it. A carousel then stands still. A finger doesn't
 * count.
 */
export const isHoveredOrFocused = (element: Element) =>
  element.matches(matchMedia('(hover: hover)').matches ? ':hover, :has(:focus-visible)' : ':has(:focus-visible)')

/** The user has asked for reduced motion in the phone's settings. */
export const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches
