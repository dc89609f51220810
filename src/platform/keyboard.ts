import { computed, onScopeDispose, readonly, ref } from 'vue'

/** Smaller changes of the window are the browser's own bars. */
const LOWEST = 100

/**
 * How high the phone's keyboard stands, in px, as far as a browser tells. Android makes the window smaller for it;
 * an iPhone lays it over the page, and what it `covers` there is up to the page.
 */
export function useKeyboard(field: () => HTMLElement | null) {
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

  /** An iPhone pushes the whole page up to show the field, which has made room for itself already. */
  function stayInPlace() {
    if (covers.value && field()?.contains(document.activeElement)) window.scrollTo(0, 0)
  }

  view.addEventListener('resize', measure)
  view.addEventListener('scroll', stayInPlace)
  onScopeDispose(() => {
    view.removeEventListener('resize', measure)
    view.removeEventListener('scroll', stayInPlace)
  })

  return { isPhone, covers: readonly(covers), height: computed(() => covers.value + taken.value) }
}
