/** On a desk, a mouse does what a finger does on a phone: it pulls, swipes and turns wheels. */
export function letMouseTouch() {
  if (!('ontouchstart' in globalThis)) void import('@vant/touch-emulator')
}
