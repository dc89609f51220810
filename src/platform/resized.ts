import { watch } from 'vue'
import type { Ref } from 'vue'

/** Calls `resized` when the element's height has changed, before the next paint. */
export function whenHeightChanges(element: Readonly<Ref<HTMLElement | null>>, resized: () => void) {
  watch(element, (now, _, onCleanup) => {
    if (!now) return
    let height = now.offsetHeight
    const watcher = new ResizeObserver(() => {
      if (now.offsetHeight === height) return
      height = now.offsetHeight
      resized()
    })
    watcher.observe(now)
    onCleanup(() => watcher.disconnect())
  }, { flush: 'post', immediate: true })
}
