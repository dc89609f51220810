import { computed, effectScope, readonly, ref, watch } from 'vue'

/** Smaller changes of the window are the browser's own bars. */
const LOWEST = 100

/**
 * How high the phone's keyboard stands, in px, as far as a browser tells. Android makes the window smaller for it;
 * an iPhone lays it over the page. What it `covers` there stands in the style `--keyboard`, and all that stands at the
 * foot of a page or a sheet makes room for it.
 */
function watchKeyboard() {
  const view = window.visualViewport!
  const isPhone = matchMedia('(pointer: coarse)').matches
  const covers = ref(0)
  const taken = ref(0)
  let width = window.innerWidth
  let full = window.innerHeight

  function measure() {
    const { innerWidth, innerHeight } = window
    full = innerWidth === width ? Math.max(full, innerHeight) : innerHeight
    width = innerWidth
    covers.value = overBars(innerHeight - view.height * view.scale)
    taken.value = overBars(full - innerHeight)
    stayInPlace()
  }
  const overBars = (height: number) => isPhone && height > LOWEST ? Math.round(height) : 0

  /** An iPhone pushes the whole page up to show the field, which has room already. */
  function stayInPlace() {
    if (covers.value) window.scrollTo(0, 0)
  }

  view.addEventListener('resize', measure)
  view.addEventListener('scroll', stayInPlace)
  watch(covers, height => document.documentElement.style.setProperty('--keyboard', `${height}px`))
  const height = computed(() => covers.value + taken.value)
  // What is being typed stays in sight.
  watch(height, (now) => { if (now) document.activeElement?.scrollIntoView({ block: 'nearest' }) }, { flush: 'post' })

  return { isPhone, covers: readonly(covers), height }
}

let keyboard: ReturnType<typeof watchKeyboard> | undefined

/** There is one keyboard: it is watched from the first call on. */
export const useKeyboard = () => keyboard ??= effectScope(true).run(watchKeyboard)!

/**
 * Letters that an input method still holds come into their field as soon as it isn't typed in any more. A phone's
 * keyboard goes with it; at a computer somebody keeps their place, and Escape still closes what they are in.
 */
export function finishTyping() {
  const field = document.activeElement
  if (!(field instanceof HTMLElement) || !field.matches('input, textarea, [contenteditable]')) return
  field.blur()
  if (!matchMedia('(pointer: coarse)').matches) field.focus({ preventScroll: true })
}
