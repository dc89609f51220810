import { watch } from 'vue'
import type { Ref } from 'vue'

/** Calls `onResize` when the element's height has changed, before the next paint. */
export function whenHeightChanges(element: Readonly<Ref<HTMLElement | null>>, onResize: () => void) {
  watch(element, (now, _, onCleanup) => {
    if (!now) return
    let height = now.offsetHeight
    const observer = new ResizeObserver(() => {
      if (now.offsetHeight === height) return
      height = now.offsetHeight
      onResize()
    })
    observer.observe(now)
    onCleanup(() => observer.disconnect())
  }, { flush: 'post', immediate: true })
}
