import { watch } from 'vue'
import type { Ref } from 'vue'

/** Calls `onResize` when the element's height has changed, before the next paint. */
export function whenHeightChanges(element: Readonly<Ref<HTMLElement | null>>, onResize: () => void) {
  watch(
    element,
    (currentElement, _, onCleanup) => {
      if (!currentElement) return
      let height = currentElement.offsetHeight
      const observer = new ResizeObserver(() => {
        if (currentElement.offsetHeight === height) return
        height = currentElement.offsetHeight
        onResize()
      })
      observer.observe(currentElement)
      onCleanup(() => observer.disconnect())
    },
    { flush: 'post', immediate: true },
  )
}
