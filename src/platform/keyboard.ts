import { computed, effectScope, readonly, ref, watch } from 'vue'

/** Pixels. Smaller changes of the window's height come from the browser's own bars. */
const MIN_KEYBOARD_HEIGHT = 100

/**
 * Measures the phone's keyboard, in pixels, as far as the browser reports it. On Android it makes the window smaller;
 * on an iPhone it covers the page. `coveredHeight` is also the CSS variable `--keyboard`, by which everything at the
 * foot of a page or sheet moves up.
 */
function watchKeyboard() {
  const view = window.visualViewport!
  const isVirtual = matchMedia('(pointer: coarse)').matches
  const coveredHeight = ref(0)
  const lostWindowHeight = ref(0)
  let width = window.innerWidth
  let fullHeight = window.innerHeight

  function measure() {
    const { innerWidth, innerHeight } = window
    const hasSameWidth = innerWidth === width // otherwise the phone was rotated, and the window has another full height
    fullHeight = hasSameWidth ? Math.max(fullHeight, innerHeight) : innerHeight
    width = innerWidth
    // Zooming in reduces `view.height`, too.
    coveredHeight.value = toKeyboardHeight(innerHeight - view.height * view.scale)
    lostWindowHeight.value = toKeyboardHeight(fullHeight - innerHeight)
    resetScroll()
  }
  const toKeyboardHeight = (height: number) => (isVirtual && height > MIN_KEYBOARD_HEIGHT ? Math.round(height) : 0)

  /** iPhones scroll the whole page to show the field, which is already visible. */
  function resetScroll() {
    if (coveredHeight.value) window.scrollTo(0, 0)
  }

  view.addEventListener('resize', measure)
  view.addEventListener('scroll', resetScroll)
  watch(coveredHeight, height => document.documentElement.style.setProperty('--keyboard', `${height}px`))
  const height = computed(() => coveredHeight.value + lostWindowHeight.value)
  // Keeps the field in view.
  watch(
    height,
    newHeight => {
      if (newHeight) document.activeElement?.scrollIntoView({ block: 'nearest' })
    },
    { flush: 'post' },
  )

  return { isVirtual, coveredHeight: readonly(coveredHeight), height }
}

let keyboard: ReturnType<typeof watchKeyboard> | undefined

/** All callers share one measurement, which starts with the first call. */
export const useKeyboard = () => (keyboard ??= effectScope(true).run(watchKeyboard)!)

/**
 * Completes the input that an input method still holds, by taking the focus from the field. On a phone, this also
 * closes the keyboard. On a computer, the focus returns, so that the user can type on and Escape still works.
 */
export function finishTyping() {
  const field = document.activeElement
  if (!(field instanceof HTMLElement) || !field.matches('input, textarea, [contenteditable]')) return
  field.blur()
  if (!matchMedia('(pointer: coarse)').matches) field.focus({ preventScroll: true })
}
